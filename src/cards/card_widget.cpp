#include "cards/card_widget.h"

#include "cards/card_body.h"
#include "cards/card_header.h"
#include "cards/card_notices.h"
#include "foundation/console.h"
#include "services/text_services.h"
#include "store/records/text_rules.h"
#include "widgets/confirm_dialog.h"
#include "widgets/effects.h"
#include "widgets/focus.h"
#include "widgets/style_property.h"

#include <QApplication>
#include <QCursor>
#include <QToolTip>
#include <QVBoxLayout>

#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr int ANIMATION_MS = 250;
constexpr int THUMBNAIL_BLUR = 40;
constexpr int TEXT_BLUR = 25;

}  // namespace

CardWidget::CardWidget(QSettings& settings, TextServices& texts, ArtworkShelf& shelf, QWidget* parent)
    : QFrame(parent), settings_(settings), texts_(texts) {
    setObjectName(u"CardWidget"_s);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(1);
    header_ = new CardHeader(settings, shelf);
    column->addWidget(header_);
    connect_header();
}

/// A field that has the focus tells even now that it was left.
CardWidget::~CardWidget() { header_->design_id->disconnect(this); }

/// The widget tells the card what the user does. What it shows changes only when the card says that it has changed.
void CardWidget::connect_header() {
    connect(header_, &ClickableHeaderFrame::clicked, header_->toggle_button, &QPushButton::click);
    connect(header_->toggle_button, &QPushButton::clicked, this, [this](bool open) { card_->set_open(open); });
    connect(header_->duplicate_button, &QPushButton::clicked, this, [this] { emit duplicate_requested(card_); });
    connect(header_->delete_button, &QPushButton::clicked, this, [this] { emit delete_requested(card_); });
    connect(header_->cancel_edit_button, &QPushButton::clicked, this, &CardWidget::cancel_edit_mode);
    connect(header_->selection_check, &QCheckBox::toggled, this, [this](bool on) { card_->set_selected(on); });
    connect(header_, &CardHeader::language_clicked, this, [this](int language) { card_->set_language(language); });
    connect(header_, &CardHeader::apply_requested, this,
            [this](const CardValue& value) { emit apply_to_selected_requested(card_, value); });
    for (FieldEditor* const editor : {header_->brand, header_->title})
        connect(editor, &FieldEditor::edited, this,
                [this, editor](const QString& text) { card_->type_text(card_->language(), editor->field, text); });

    connect(header_->artwork, &ArtworkArea::looked, this, [this] { refresh(Card::Artwork); });
    connect(header_->thumbnail_bg_combo, &ThumbnailColorCombo::color_chosen, this,
            [this](const QString& name) { card_->set_thumbnail_color(name); });
    connect(header_->design_id, &DesignIdRow::edited, this, &CardWidget::type_design_id);
    connect(header_->design_id, &DesignIdRow::apply_requested, this, [this] { apply_design_id(true); });
    connect(header_->design_id, &DesignIdRow::left, this, [this] { apply_design_id(false); });
    connect(header_->run_controls->run_single_btn, &QPushButton::clicked, this, &CardWidget::on_run_single_clicked);
    connect(header_->run_controls->cancel_single_btn, &QPushButton::clicked, this,
            [this] { emit cancel_single_requested(card_); });
}

void CardWidget::show_card(Card& card) {
    if (card_) card_->disconnect(this);
    card_ = &card;
    has_looked_ = false;
    header_->artwork->set_card(card);
    header_->design_id->forget_typing();
    if (body_) body_->forget_typing();
    refresh(Card::Everything);
    // The card is opened and closed smoothly when the user clicks, not when it only comes into view.
    if (animation_ && animation_->state() == QPropertyAnimation::Running) animation_->setCurrentTime(ANIMATION_MS);
    connect(&card, &Card::changed, this, &CardWidget::refresh);
}

void CardWidget::let_go() {
    if (card_) card_->disconnect(this);
    card_.clear();
    header_->artwork->let_go();  // a deleted card lives on, and its picture may still arrive
    // Hidden under the pointer, the bin would be lit on the next card that is shown here.
    setAttribute(Qt::WA_UnderMouse, false);
    for (QWidget* const child : findChildren<QWidget*>()) child->setAttribute(Qt::WA_UnderMouse, false);
    hide();
}

bool CardWidget::has_focus() const { return isAncestorOf(window()->focusWidget()); }

void CardWidget::come_into_view() {
    if (!std::exchange(has_looked_, true)) header_->artwork->look_again();
}

void CardWidget::hideEvent(QHideEvent* event) {
    QFrame::hideEvent(event);
    has_looked_ = false;
}

// --- What the card shows ---------------------------------------------------------------------------------------------

void CardWidget::refresh(Card::Changes what) {
    if (what & Card::Number) header_->set_number(card_->number());
    if (what & Card::Language) show_language();
    if (what & (Card::Texts | Card::Language)) show_texts();
    if (what & (Card::Artwork | Card::Design | Card::Template)) header_->artwork->update_display();
    if (what & (Card::Texts | Card::Artwork)) check_for_errors();
    if (what & Card::Color) {
        header_->thumbnail_bg_combo->select(card_->record().thumbnail_bg_color);
        apply_thumbnail_background();
    }
    if (what & Card::Design) show_design();
    if (what & (Card::Status | Card::Run | Card::Design | Card::Texts | Card::Template | Card::Artwork))
        header_->run_controls->show_run(*card_);
    if (what & Card::Selection) {
        header_->selection_check->setChecked(card_->is_selected());
        set_look(this, "selected", card_->is_selected());
    }
    if (body_ && what & Card::Template) body_->show_template(*card_);
    if (body_ && what & Card::Services) body_->show_services(*card_);
    if (what & Card::Opening) show_opening();
}

void CardWidget::show_texts() {
    const ListingTexts& texts = card_->record().texts;
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        header_->set_language_status(language, text_rules::language_status(texts, language));
        if (body_)
            for (const Field field : FIELDS) body_->show_text(language, field, texts.text(language, field));
    }
    for (FieldEditor* const editor : {header_->brand, header_->title})
        editor->show_text(texts.text(card_->language(), editor->field));
}

void CardWidget::show_language() {
    header_->set_current_language(card_->language());
    for (FieldEditor* const editor : {header_->brand, header_->title}) editor->forget_typing();
    if (body_) body_->set_current_language(card_->language());
}

void CardWidget::check_for_errors() {
    set_look(this, "error_state", text_rules::has_error(card_->record().texts) || header_->artwork->has_warning());
}

void CardWidget::show_design() {
    const QString& id = card_->design().design_id;
    const bool edits = card_->is_edit_mode();
    header_->design_id->show_text(card_->typed_design_id().value_or(id), edits || !id.isEmpty());
    set_enabled(*header_->cancel_edit_button, edits);
    header_->cancel_edit_button->setToolTip(edits ? u"Reset edit mode (treat as new listing)"_s
                                                  : u"Listing already treated as new"_s);
}

void CardWidget::apply_thumbnail_background() {
    header_->artwork->set_background(thumbnail_css(card_->record().thumbnail_bg_color, settings_));
}

void CardWidget::refresh_thumbnail_default_option() {
    if (card_ && card_->record().thumbnail_bg_color.isEmpty()) apply_thumbnail_background();
}

// --- Open and closed -------------------------------------------------------------------------------------------------

void CardWidget::build_body() {
    body_ = new CardBody;
    body_->setMaximumHeight(0);
    layout()->addWidget(body_);
    connect(body_, &CardBody::text_edited, this,
            [this](int language, Field field, const QString& text) { card_->type_text(language, field, text); });
    connect(body_, &CardBody::language_changed, this, [this](int language) { card_->set_language(language); });
    connect(body_, &CardBody::template_chosen, this, &CardWidget::apply_template);
    connect(body_, &CardBody::copy_requested, this, [this](int source, int destination) {
        if (card_->record().texts.is_blank(source)) return card_notices::tell_nothing_to_copy(this, source);
        emit tool_used(card_, card_notices::texts_replaced(destination),
                       [=](Card& card) { card.copy_texts(source, destination); });
    });
    connect(body_, &CardBody::apply_requested, this,
            [this](const CardValue& value) { emit apply_to_selected_requested(card_, value); });
    connect(body_, &CardBody::clear_current_requested, this, [this] {
        emit tool_used(card_, language_name(card_->language()) + u" texts cleared in %1."_s,
                       [](Card& card) { card.clear_texts(card.language()); });
    });
    connect(body_, &CardBody::clear_all_requested, this, &CardWidget::clear_all_language_fields);
    connect(body_, &CardBody::texts_requested, this,
            [this](Card::TextRequest request, int source) { texts_.ask(*card_, request, source); });

    animation_ = new QPropertyAnimation(body_, "maximumHeight", this);
    animation_->setDuration(ANIMATION_MS);
    animation_->setEasingCurve(QEasingCurve::InOutQuad);
    connect(animation_, &QPropertyAnimation::finished, this, [this] {
        const bool is_open = card_ && card_->is_open();
        if (is_open) body_->setMaximumHeight(QWIDGETSIZE_MAX);  // in a narrow window its rows take more height
        body_->setVisible(is_open);  // no key may reach a field or a template choice that nobody sees
    });
    refresh(Card::Changes(Card::Everything).setFlag(Card::Opening, false));
    if (is_screenshot_mode_) set_screenshot_mode(true);
}

void CardWidget::show_opening() {
    header_->set_expanded(card_->is_open());
    if (card_->is_open())
        open_body();
    else if (body_)
        close_body();
}

void CardWidget::open_body() {
    if (!body_) build_body();
    if (body_->maximumHeight() == QWIDGETSIZE_MAX && !body_->isHidden()) return;
    body_->show();
    animation_->stop();
    animation_->setStartValue(0);
    layout()->activate();  // gives the body its width, on which its height depends
    animation_->setEndValue(body_->sizeHint().height());
    animation_->start();
}

void CardWidget::close_body() {
    // Hidden with the focus inside, the body would hand it to the next card, and the list would scroll there.
    if (body_->isAncestorOf(QApplication::focusWidget())) header_->toggle_button->setFocus();
    animation_->stop();
    animation_->setStartValue(body_->height());
    animation_->setEndValue(0);
    animation_->start();
}

// --- What the user asks for ------------------------------------------------------------------------------------------

void CardWidget::clear_all_language_fields() {
    const QPointer<Card> asked_about = card_;  // it may go meanwhile, and the next one come in its place
    if (ConfirmDialog::ask(this, u"Confirm Clear All"_s,
                           u"Are you sure you want to clear all data for every language?"_s, u"Clear All"_s) &&
        asked_about)
        emit tool_used(asked_about, u"All texts cleared in %1."_s, &Card::clear_all_texts);
}

void CardWidget::apply_template(const QString& id) {
    card_->choose_template(id);
    if (id.isNull())
        card_notices::ask_for_template(this);
    else if (id == CUSTOM_SETTINGS_ID)
        console::print(u"[INFO] User selected Custom settings."_s);
}

void CardWidget::type_design_id(const QString& text) {
    if (!card_) return;
    card_->set_typed_design_id(text);
    const std::optional<QString>& typed = card_->typed_design_id();
    if (typed && typed->isEmpty()) return apply_design_id(false);  // at once a new listing
    if (typed || text == card_->design().design_id) return;
    // A run has brought another one meanwhile. One Backspace too many must not change that.
    show_design();
    header_->design_id->end_typing();
}

void CardWidget::apply_design_id(bool show_feedback) {
    if (!card_ || !card_->typed_design_id()) return;  // a removed card's field loses the focus only now
    const QString text = card_->typed_design_id()->trimmed();
    if (text.isEmpty() && card_->is_edit_mode())
        return emit tool_used(card_, u"Design ID removed in %1."_s, [](Card& card) { card.apply_design_id({}); });
    const Card::DesignIdAnswer answer = card_->apply_design_id(text);
    if (!show_feedback) return;
    if (answer == Card::DesignIdAnswer::Invalid)
        header_->design_id->show_feedback(u"Invalid design ID. Please check the value and try again."_s);
    else if (answer == Card::DesignIdAnswer::Applied && !text.isEmpty())
        header_->design_id->show_feedback(u"Edit link updated from Design ID."_s);
}

void CardWidget::cancel_edit_mode() {
    if (!card_->is_edit_mode()) {
        QToolTip::showText(QCursor::pos(), u"This listing is already treated as new."_s, this, rect(), 1500);
        return;
    }
    const QPointer<Card> asked_about = card_;
    if (!card_notices::confirm_new_design(this, 1) || !asked_about) return;
    emit tool_used(asked_about, card_notices::EDIT_MODE_RESET, &Card::cancel_edit_mode);
    card_notices::tell_edit_mode_cleared(this);
}

void CardWidget::on_run_single_clicked() {
    const Card::RunPhase phase = card_->run_phase();
    if (phase == Card::RunPhase::Running || phase == Card::RunPhase::Paused)
        emit pause_toggled(card_);
    else
        emit run_single_requested(card_);
}

// --- The list's side -------------------------------------------------------------------------------------------------

void CardWidget::start_typing() {
    const bool has_brand = !card_->text(card_->language(), Field::Brand).trimmed().isEmpty();
    (has_brand ? header_->title : header_->brand)->input->setFocus();
}

QList<QWidget*> CardWidget::sensitive_widgets() const {
    QList<QWidget*> widgets{header_->brand->input, header_->title->input, header_->artwork->image_path_label,
                            header_->design_id->design_id_input};
    if (body_) widgets += body_->inputs();
    return widgets;
}

void CardWidget::set_screenshot_mode(bool enabled) {
    is_screenshot_mode_ = enabled;
    const auto blur = [enabled](QWidget* widget, auto make_effect) {
        if (enabled && !widget->graphicsEffect())
            widget->setGraphicsEffect(make_effect());
        else if (!enabled)
            widget->setGraphicsEffect(nullptr);
    };
    blur(header_->artwork->thumbnail(), [] {
        auto* const effect = new FixedSizeBlurEffect;
        effect->setBlurRadius(THUMBNAIL_BLUR);
        return effect;
    });
    for (QWidget* const widget : sensitive_widgets())
        blur(widget, [] {
            auto* const effect = new QGraphicsBlurEffect;
            effect->setBlurRadius(TEXT_BLUR);
            return effect;
        });
}
