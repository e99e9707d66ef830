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
#include "widgets/plain_tooltip.h"
#include "widgets/style_property.h"

#include <QApplication>
#include <QCursor>
#include <QToolTip>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int ANIMATION_MS = 250;
constexpr int THUMBNAIL_BLUR = 40;
constexpr int TEXT_BLUR = 25;

}  // namespace

CardWidget::CardWidget(QSettings& settings, TextServices& texts, ArtworkCache& artwork_cache, QWidget* parent)
    : QFrame(parent), settings_(settings), texts_(texts) {
    setObjectName(u"CardWidget"_s);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(1);
    header_ = new CardHeader(settings, artwork_cache);
    column->addWidget(header_);
    connect_header();
}

/// Disconnects the Design ID field. If it has the focus, it may emit focus_lost() while this widget is being destroyed
/// and can no longer handle the signal.
CardWidget::~CardWidget() { header_->design_id->disconnect(this); }

/// Forwards the user's actions. The widget is updated when the card emits changed().
void CardWidget::connect_header() {
    connect(header_, &ClickableHeaderFrame::clicked, header_->toggle_button, &QPushButton::click);
    connect(header_->toggle_button, &QPushButton::clicked, this, [this](bool open) { card_->set_open(open); });
    connect(header_->duplicate_button, &QPushButton::clicked, this, [this] { emit duplicate_requested(card_); });
    connect(header_->delete_button, &QPushButton::clicked, this, [this] { emit delete_requested(card_); });
    connect(header_->cancel_edit_button, &QPushButton::clicked, this, &CardWidget::cancel_edit_mode);
    connect(header_->selection_check, &QCheckBox::toggled, this, [this](bool on) { card_->set_selected(on); });
    connect(header_, &CardHeader::language_clicked, this, [this](int language) { card_->set_language(language); });
    connect(header_, &CardHeader::apply_requested, this,
            [this](const CardValueKind& value) { emit apply_to_selected_requested(card_, value); });
    for (FieldEditor* const editor : {header_->brand, header_->title})
        connect(editor, &FieldEditor::edited, this,
                [this, editor](const QString& text) { card_->type_text(card_->language(), editor->field, text); });

    connect(header_->artwork, &ArtworkArea::artwork_updated, this, [this] { refresh(Card::Artwork); });
    connect(header_->thumbnail_bg_combo, &ThumbnailColorCombo::color_chosen, this,
            [this](const QString& name) { card_->set_thumbnail_color(name); });
    connect(header_->design_id, &DesignIdRow::text_changed, this, &CardWidget::on_design_id_text_changed);
    connect(header_->design_id, &DesignIdRow::apply_requested, this, [this] { apply_design_id(true); });
    connect(header_->design_id, &DesignIdRow::focus_lost, this, [this] { apply_design_id(false); });
    connect(header_->run_controls->run_single_btn, &QPushButton::clicked, this, &CardWidget::on_run_single_clicked);
    connect(header_->run_controls->cancel_single_btn, &QPushButton::clicked, this,
            [this] { emit cancel_single_requested(card_); });
}

void CardWidget::show_card(Card& card) {
    if (card_) card_->disconnect(this);
    card_ = &card;
    are_files_refreshed_ = false;
    header_->artwork->set_card(card);
    header_->design_id->clear_undo_history();
    if (body_) body_->clear_undo_history();
    refresh(Card::Everything);
    // Skips the animation that refresh() may have started: it is meant for cards that the user expands or collapses,
    // not for cards that are scrolled into view.
    if (animation_ && animation_->state() == QPropertyAnimation::Running) animation_->setCurrentTime(ANIMATION_MS);
    connect(&card, &Card::changed, this, &CardWidget::refresh);
}

void CardWidget::clear_card() {
    if (card_) card_->disconnect(this);
    card_.clear();
    header_->artwork->clear_card();  // otherwise, loading artwork could call refresh(), which needs a card
    // Resets the hover state. Otherwise, the delete button would stay highlighted when the widget shows another card.
    setAttribute(Qt::WA_UnderMouse, false);
    for (QWidget* const child : findChildren<QWidget*>()) child->setAttribute(Qt::WA_UnderMouse, false);
    hide();
}

bool CardWidget::has_focus() const { return isAncestorOf(window()->focusWidget()); }

void CardWidget::on_scroll_settled() {
    if (are_files_refreshed_) return;
    are_files_refreshed_ = true;
    header_->artwork->refresh_files();
}

void CardWidget::hideEvent(QHideEvent* event) {
    QFrame::hideEvent(event);
    are_files_refreshed_ = false;
}

// --- Showing the card ------------------------------------------------------------------------------------------------

void CardWidget::refresh(Card::Changes changes) {
    if (changes & Card::Number) header_->set_number(card_->number());
    if (changes & Card::Language) show_language();
    if (changes & (Card::Texts | Card::Language)) show_texts();
    if (changes & (Card::Artwork | Card::Design | Card::Template)) header_->artwork->update_display();
    if (changes & (Card::Texts | Card::Artwork)) check_for_errors();
    if (changes & Card::Color) {
        header_->thumbnail_bg_combo->select(card_->record().thumbnail_bg_color);
        apply_thumbnail_background();
    }
    if (changes & Card::Design) show_design();
    if (changes & (Card::Status | Card::Run | Card::Design | Card::Texts | Card::Template | Card::Artwork))
        header_->run_controls->show_run(*card_);
    if (changes & Card::Selection) {
        header_->selection_check->setChecked(card_->is_selected());
        set_style_property(this, "selected", card_->is_selected());
    }
    if (body_ && changes & Card::Template) body_->show_template(*card_);
    if (body_ && changes & Card::TextRequests) body_->show_services(*card_);
    if (changes & Card::OpenState) show_open_state();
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
    for (FieldEditor* const editor : {header_->brand, header_->title}) editor->clear_undo_history();
    if (body_) body_->set_current_language(card_->language());
}

void CardWidget::check_for_errors() {
    const QStringList errors = text_rules::error_messages(card_->record().texts) + header_->artwork->warnings();
    set_style_property(this, "error_state", !errors.isEmpty());
    set_plain_tooltip(*header_, errors.join(u'\n'));
}

void CardWidget::show_design() {
    const QString& id = card_->design().design_id;
    const bool is_edit_mode = card_->is_edit_mode();
    header_->design_id->show_text(card_->typed_design_id().value_or(id), is_edit_mode || !id.isEmpty());
    set_enabled(*header_->cancel_edit_button, is_edit_mode);
    header_->cancel_edit_button->setToolTip(is_edit_mode ? u"Reset edit mode (treat as new listing)"_s
                                                         : u"Listing already treated as new"_s);
}

void CardWidget::apply_thumbnail_background() {
    header_->artwork->set_background(thumbnail_css(card_->record().thumbnail_bg_color, settings_));
}

void CardWidget::refresh_thumbnail_default_option() {
    if (card_ && card_->record().thumbnail_bg_color.isEmpty()) apply_thumbnail_background();
}

// --- Expanding and collapsing ----------------------------------------------------------------------------------------

void CardWidget::build_body() {
    body_ = new CardBody;
    body_->setMaximumHeight(0);
    layout()->addWidget(body_);
    connect(body_, &CardBody::text_edited, this,
            [this](int language, Field field, const QString& text) { card_->type_text(language, field, text); });
    connect(body_, &CardBody::language_changed, this, [this](int language) { card_->set_language(language); });
    connect(body_, &CardBody::template_chosen, this, &CardWidget::apply_template);
    connect(body_, &CardBody::copy_requested, this, [this](int source, int destination) {
        if (card_->record().texts.is_blank(source)) {
            card_notices::show_nothing_to_copy(this, source);
            return;
        }
        emit bulk_edit_requested(card_, card_notices::texts_replaced(destination),
                                 [=](Card& card) { card.copy_texts(source, destination); });
    });
    connect(body_, &CardBody::apply_requested, this,
            [this](const CardValueKind& value) { emit apply_to_selected_requested(card_, value); });
    connect(body_, &CardBody::clear_current_requested, this, [this] {
        emit bulk_edit_requested(card_, language_name(card_->language()) + u" texts cleared in %1."_s,
                                 [](Card& card) { card.clear_texts(card.language()); });
    });
    connect(body_, &CardBody::clear_all_requested, this, &CardWidget::clear_all_language_fields);
    connect(body_, &CardBody::texts_requested, this,
            [this](Card::TextRequest request, int source) { texts_.request_texts(*card_, request, source); });

    animation_ = new QPropertyAnimation(body_, "maximumHeight", this);
    animation_->setDuration(ANIMATION_MS);
    animation_->setEasingCurve(QEasingCurve::InOutQuad);
    connect(animation_, &QPropertyAnimation::finished, this, [this] {
        const bool is_open = card_ && card_->is_open();
        if (is_open) body_->setMaximumHeight(QWIDGETSIZE_MAX);  // leaves room for rows that wrap in a narrower window
        // Hides the fields of a collapsed card, so that they can't get the keyboard focus.
        body_->setVisible(is_open);
    });
    refresh(Card::Changes(Card::Everything).setFlag(Card::OpenState, false));
    if (is_screenshot_mode_) set_screenshot_mode(true);
}

void CardWidget::show_open_state() {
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
    layout()->activate();  // sets the body's width, on which its height depends
    animation_->setEndValue(body_->sizeHint().height());
    animation_->start();
}

void CardWidget::close_body() {
    // Moves the focus out of the body before hiding it. Otherwise, Qt would focus the next card, and the list would
    // scroll there.
    if (body_->isAncestorOf(QApplication::focusWidget())) header_->toggle_button->setFocus();
    animation_->stop();
    animation_->setStartValue(body_->height());
    animation_->setEndValue(0);
    animation_->start();
}

// --- User actions ----------------------------------------------------------------------------------------------------

void CardWidget::clear_all_language_fields() {
    const QPointer<Card> original_card = card_;  // the card may be deleted or replaced while the dialog is open
    if (ConfirmDialog::ask(this, u"Confirm Clear All"_s,
                           u"Are you sure you want to clear all data for every language?"_s, u"Clear All"_s) &&
        original_card)
        emit bulk_edit_requested(original_card, u"All texts cleared in %1."_s, &Card::clear_all_texts);
}

void CardWidget::apply_template(const QString& id) {
    card_->choose_template(id);
    if (id.isNull())
        card_notices::show_template_required(this);
    else if (id == CUSTOM_SETTINGS_ID)
        console::print(u"[INFO] User selected Custom settings."_s);
}

void CardWidget::on_design_id_text_changed(const QString& text) {
    if (!card_) return;
    card_->set_typed_design_id(text);
    const std::optional<QString>& typed = card_->typed_design_id();
    if (typed && typed->isEmpty()) {
        // The user has cleared the field, so the Design ID is removed at once. A new ID is applied only later, since
        // the user may still be typing it.
        apply_design_id(false);
        return;
    }
    if (typed || text == card_->design().design_id) return;
    // The field contains the same text as before the user typed, but the Design ID has changed since, for example by an
    // upload. Shows the new ID, and moves the focus so that further key presses don't change it.
    show_design();
    header_->design_id->focus_apply_button();
}

void CardWidget::apply_design_id(bool show_feedback) {
    if (!card_ || !card_->typed_design_id()) return;  // the field may lose the focus after its card was removed
    const QString text = card_->typed_design_id()->trimmed();
    if (text.isEmpty() && card_->is_edit_mode()) {
        emit bulk_edit_requested(card_, u"Design ID removed from %1."_s, [](Card& card) { card.apply_design_id({}); });
        return;
    }
    const Card::DesignIdResult result = card_->apply_design_id(text);
    if (!show_feedback) return;
    if (result == Card::DesignIdResult::Invalid)
        header_->design_id->show_feedback(u"Invalid design ID. Please check the value and try again."_s);
    else if (result == Card::DesignIdResult::Applied && !text.isEmpty())
        header_->design_id->show_feedback(u"Edit link updated from Design ID."_s);
}

void CardWidget::cancel_edit_mode() {
    if (!card_->is_edit_mode()) {
        QToolTip::showText(QCursor::pos(), u"This listing is already treated as new."_s, this, rect(), 1500);
        return;
    }
    const QPointer<Card> original_card = card_;
    if (!card_notices::confirm_new_design(this, 1) || !original_card) return;
    emit bulk_edit_requested(original_card, card_notices::EDIT_MODE_RESET, &Card::cancel_edit_mode);
    card_notices::show_edit_mode_cleared(this);
}

void CardWidget::on_run_single_clicked() {
    const Card::RunPhase phase = card_->run_phase();
    if (phase == Card::RunPhase::Running || phase == Card::RunPhase::Paused)
        emit pause_toggled(card_);
    else
        emit run_single_requested(card_);
}

// --- Functions for the card list -------------------------------------------------------------------------------------

void CardWidget::focus_brand_or_title() {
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
