#include "cards/card_widget.h"

#include "cards/card_body.h"
#include "cards/card_header.h"
#include "cards/card_host.h"
#include "catalog/thumbnail_colors.h"
#include "foundation/console.h"
#include "foundation/normalize.h"
#include "store/store_settings.h"
#include "store/text_rules.h"
#include "widgets/confirm_dialog.h"
#include "widgets/effects.h"
#include "widgets/focus.h"
#include "widgets/info_dialog.h"
#include "widgets/look.h"

#include <QApplication>
#include <QCursor>
#include <QToolTip>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int SAVE_DELAY_MS = 750;
constexpr int ANIMATION_MS = 250;
constexpr int THUMBNAIL_BLUR = 40;
constexpr int TEXT_BLUR = 25;

void ask_for_template(QWidget* card) {
    InfoDialog::show_message(card, u"Template Required"_s, u"Please select a template or choose 'Custom settings'."_s);
}

}  // namespace

CardWidget::CardWidget(int number, CardHost& host, QSettings& settings, QWidget* parent)
    : QFrame(parent), host_(host), settings_(settings), templates_(std::make_shared<const Templates>()) {
    setObjectName(u"CardWidget"_s);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    save_timer_.setSingleShot(true);
    save_timer_.setInterval(SAVE_DELAY_MS);
    connect(&save_timer_, &QTimer::timeout, this, &CardWidget::announce);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(1);
    header_ = new CardHeader(settings);
    column->addWidget(header_);
    connect_header();
    set_card_number(number);
    show_edit_mode();
    apply_thumbnail_background();
    show_all_fields();
}

void CardWidget::connect_header() {
    connect(header_, &ClickableHeaderFrame::clicked, header_->toggle_button, &QPushButton::click);
    connect(header_->toggle_button, &QPushButton::clicked, this, &CardWidget::toggle_content);
    connect(header_->duplicate_button, &QPushButton::clicked, this, [this] { emit duplicate_requested(this); });
    connect(header_->delete_button, &QPushButton::clicked, this, [this] { emit delete_requested(this); });
    connect(header_->cancel_edit_button, &QPushButton::clicked, this, &CardWidget::cancel_edit_mode);
    connect(header_->selection_check, &QCheckBox::stateChanged, this, [this](int state) {
        is_selected_ = state == Qt::Checked;
        set_look(this, "selected", is_selected_);
        emit selection_changed();
    });
    connect(header_, &CardHeader::language_clicked, this, [this](int language) {
        if (language != current_language_) on_language_changed(language);  // which resets what is copied to where
    });
    for (FieldEditor* const editor : {header_->brand, header_->title})
        connect(editor, &FieldEditor::edited, this,
                [this, editor](const QString& text) { set_field_text(current_language_, editor->field, text); });

    connect(header_->artwork, &ArtworkArea::changed, this, [this] {
        check_for_errors();
        content_changed();
    });
    connect(header_->thumbnail_bg_combo, &ThumbnailColorCombo::color_chosen, this, [this](const QString& name) {
        if (record_.thumbnail_bg_color == name) return;
        record_.thumbnail_bg_color = name;
        apply_thumbnail_background();
        request_save();
    });
    connect(header_->design_id, &DesignIdRow::apply_requested, this,
            [this](const QString& text) { apply_design_id(text, true, true); });
    connect(header_->design_id, &DesignIdRow::edited, this,
            [this](const QString& text) { apply_design_id(text, true, false); });
    connect(header_->run_controls->run_single_btn, &QPushButton::clicked, this, &CardWidget::on_run_single_clicked);
    connect(header_->run_controls->cancel_single_btn, &QPushButton::clicked, this,
            [this] { emit cancel_single_requested(this); });
}

void CardWidget::set_card_number(int number) {
    card_number_ = number;
    header_->card_title_label->setText(u"Listing #%1"_s.arg(number));
    refresh_run_button_state();
}

// --- The record ------------------------------------------------------------------------------------------------------

CardRecord CardWidget::get_data() const {
    CardRecord record = record_;
    record.image_path = header_->artwork->path(ArtworkSide::Front);
    record.second_image_path = header_->artwork->path(ArtworkSide::Back);
    record.automation_status = header_->run_controls->status_text();
    return record;
}

void CardWidget::set_data(const CardRecord& record) {
    record_ = record;
    record_.edit_url = {};
    record_.design_id = record.design_id.trimmed().isEmpty() ? QString() : record.design_id.trimmed();
    if (!ThumbnailColorManager::has_color(record.thumbnail_bg_color)) record_.thumbnail_bg_color = {};

    set_edit_url(record.edit_url, false, record_.design_id.isEmpty());
    if (!record_.is_edit_mode() && !record_.design_id.isEmpty()) apply_design_id(record_.design_id, false, false);
    show_edit_mode();
    header_->thumbnail_bg_combo->select(record_.thumbnail_bg_color);
    apply_thumbnail_background();
    header_->artwork->load(record.image_path, record.second_image_path);
    populate_templates(templates_);
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) put_text(language, field, record.texts.text(language, field));
    check_for_errors();
}

void CardWidget::set_field_text(int language, Field field, const QString& text) {
    put_text(language, field, text);
    check_for_errors();
    content_changed();
}

void CardWidget::put_text(int language, Field field, const QString& text) {
    QString accepted = text_rules::cleaned(field, text);
    if (TRUNCATE_FIELD_LIMITS.read(settings_)) accepted = text_rules::truncated(field, accepted);
    record_.texts.set_text(language, field, accepted);
    show_field(language, field);
}

void CardWidget::show_field(int language, Field field) {
    const QString& text = record_.texts.text(language, field);
    if (body_) body_->show_text(language, field, text);
    if (language == current_language_ && field == Field::Brand) header_->brand->show_text(text);
    if (language == current_language_ && field == Field::Title) header_->title->show_text(text);
    header_->set_language_status(language, text_rules::language_status(record_.texts, language));
}

void CardWidget::show_all_fields() {
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) show_field(language, field);
}

void CardWidget::on_language_changed(int language) {
    current_language_ = language;
    header_->set_current_language(language);
    if (body_) body_->set_current_language(language);
    for (const Field field : {Field::Brand, Field::Title}) put_text(language, field, get_field_text(language, field));
    check_for_errors();
}

void CardWidget::check_for_errors() {
    set_look(this, "error_state", text_rules::has_error(record_.texts) || header_->artwork->has_warning());
}

/// With cards kept between runs, a crash may cost a second of typing, not a day's.
void CardWidget::content_changed() {
    if (AUTO_SAVE_ON_EXIT.read(settings_)) request_save();
}

void CardWidget::copy_content_between_languages(int source, int destination) {
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const bool is_meant = destination == CardBody::ALL_OTHER_LANGUAGES || destination == language;
        if (language == source || !is_meant) continue;
        for (const Field field : FIELDS) put_text(language, field, get_field_text(source, field));
    }
    check_for_errors();
    content_changed();
}

void CardWidget::clear_language(int language) {
    for (const Field field : FIELDS) put_text(language, field, u""_s);
    check_for_errors();
    content_changed();
}

void CardWidget::clear_all_language_fields() {
    if (!ConfirmDialog::ask(
            this, u"Confirm Clear All"_s,
            u"Are you sure you want to clear all data for every language? This action cannot be undone."_s,
            u"Clear All"_s))
        return;
    for (int language = 0; language < LANGUAGE_COUNT; ++language) clear_language(language);
}

// --- Template --------------------------------------------------------------------------------------------------------

void CardWidget::populate_templates(SharedTemplates templates) {
    templates_ = std::move(templates);
    template_choice_ = find_template(record_.template_id, record_.template_name, *templates_);
    if (!template_choice_.isNull()) {
        record_.template_id = template_choice_;
        record_.template_name = template_choice_ == CUSTOM_SETTINGS_ID
                                    ? QString(CUSTOM_SETTINGS_NAME)
                                    : templates_->value(template_choice_).name().trimmed();
    }
    if (body_) body_->set_templates(*templates_, template_choice_);
}

void CardWidget::choose_template(const QString& id) {
    record_.template_id = id;
    record_.template_name = {};
    populate_templates(templates_);
    content_changed();
}

void CardWidget::apply_template(const QString& id) {
    choose_template(id);
    if (id.isNull())
        ask_for_template(this);
    else if (id == CUSTOM_SETTINGS_ID)
        console::print(u"[INFO] User selected Custom settings."_s);
}

// --- Edit mode -------------------------------------------------------------------------------------------------------

void CardWidget::apply_design_id(const QString& text, bool trigger_save, bool show_feedback) {
    const QString id = text.trimmed();
    const QString address = normalize_edit_url(id);
    if (!id.isEmpty() && address.isNull()) {
        show_design_id();  // the stored one again
        if (show_feedback)
            header_->design_id->show_feedback(u"Invalid design ID. Please check the value and try again."_s);
        return;
    }
    if (id == record_.design_id && address == record_.edit_url) return show_design_id();
    record_.design_id = id.isEmpty() ? QString() : id;
    set_edit_url(address, false, false);
    show_edit_mode();
    refresh_run_button_state();
    if (trigger_save) request_save();
    if (show_feedback && !id.isEmpty()) header_->design_id->show_feedback(u"Edit link updated from Design ID."_s);
}

void CardWidget::set_edit_url(const QString& value, bool trigger_save, bool update_design_id) {
    const QString address = normalize_edit_url(value);
    const bool is_new = address != record_.edit_url;
    record_.edit_url = address;
    if (update_design_id) record_.design_id = address.isNull() ? QString() : address.section(u'/', -2, -2);
    show_edit_mode();
    if (trigger_save && is_new) request_save();
}

void CardWidget::show_design_id() {
    header_->design_id->show_id(record_.design_id, is_edit_mode() || !record_.design_id.isEmpty());
}

void CardWidget::show_edit_mode() {
    const bool edits = is_edit_mode();
    show_design_id();
    set_enabled(*header_->cancel_edit_button, edits);
    header_->cancel_edit_button->setToolTip(edits ? u"Reset edit mode (treat as new listing)"_s
                                                  : u"Listing already treated as new"_s);
    header_->run_controls->set_edit_mode(record_.edit_url);
    header_->artwork->set_edit_mode(edits);
}

void CardWidget::cancel_edit_mode() {
    if (!is_edit_mode()) {
        QToolTip::showText(QCursor::pos(), u"This listing is already treated as new."_s, this, rect(), 1500);
        return;
    }
    set_edit_url({}, true);
    header_->run_controls->clear_status();
    refresh_run_button_state();
    QToolTip::showText(QCursor::pos(), u"Edit mode cleared. This listing will be treated as new."_s, this, rect(),
                       2000);
}

// --- The automation's side -------------------------------------------------------------------------------------------

void CardWidget::set_run_button_mode(RunButtonMode mode) { header_->run_controls->set_mode(mode); }

void CardWidget::refresh_run_button_state() { header_->run_controls->set_waiting(host_.is_queued_or_running(*this)); }

void CardWidget::set_cancel_enabled(bool enabled) { set_enabled(*header_->run_controls->cancel_single_btn, enabled); }

void CardWidget::update_automation_progress(int percentage, const QString& message) {
    header_->run_controls->show_progress(percentage, message);
}

void CardWidget::set_status(const QString& text, const QString& color, const QString& icon_name,
                            const QString& tooltip) {
    header_->run_controls->show_status(text, color, icon_name, tooltip);
}

void CardWidget::on_run_single_clicked() {
    if (header_->run_controls->mode() != RunButtonMode::Default)
        host_.toggle_pause_from_card(*this);
    else if (template_choice_.isNull())
        ask_for_template(this);
    else
        emit run_single_requested(this);
}

// --- The list's side -------------------------------------------------------------------------------------------------

void CardWidget::select_card(bool selected) { header_->selection_check->setChecked(selected); }

void CardWidget::build_body() {
    body_ = new CardBody(settings_, [this] { return get_data(); });
    body_->setMaximumHeight(0);
    layout()->addWidget(body_);
    connect(body_, &CardBody::text_edited, this, &CardWidget::set_field_text);
    connect(body_, &CardBody::language_changed, this, &CardWidget::on_language_changed);
    connect(body_, &CardBody::template_chosen, this, &CardWidget::apply_template);
    connect(body_, &CardBody::copy_requested, this, &CardWidget::copy_content_between_languages);
    connect(body_, &CardBody::clear_current_requested, this, [this] { clear_language(current_language_); });
    connect(body_, &CardBody::clear_all_requested, this, &CardWidget::clear_all_language_fields);
    connect(body_, &CardBody::deepl_used, this, &CardWidget::deepl_used);

    animation_ = new QPropertyAnimation(body_, "maximumHeight", this);
    animation_->setDuration(ANIMATION_MS);
    animation_->setEasingCurve(QEasingCurve::InOutQuad);
    connect(animation_, &QPropertyAnimation::finished, this, [this] {
        if (is_expanded_) body_->setMaximumHeight(QWIDGETSIZE_MAX);  // its rows may fold when the window gets narrow
        body_->setVisible(is_expanded_);  // no key may reach a field or a template choice that nobody sees
    });
    body_->set_templates(*templates_, template_choice_);
    body_->set_current_language(current_language_);
    show_all_fields();
    if (is_screenshot_mode_) set_screenshot_mode(true);
}

void CardWidget::toggle_content(bool expanded) {
    if (expanded == is_expanded_) return;
    is_expanded_ = expanded;
    header_->set_expanded(expanded);
    if (expanded) {
        open_body();
    } else if (body_) {
        // Hidden with the focus inside, the body would hand it to the next card, and the list would scroll there.
        if (body_->isAncestorOf(QApplication::focusWidget())) header_->toggle_button->setFocus();
        animation_->stop();
        animation_->setStartValue(body_->height());
        animation_->setEndValue(0);
        animation_->start();
        if (!is_in_viewport_) animation_->setCurrentTime(ANIMATION_MS);
    }
    emit toggle_state_changed();
}

void CardWidget::open_body() {
    if (!body_) build_body();
    body_->show();
    animation_->stop();
    animation_->setStartValue(0);
    layout()->activate();  // the body's height depends on its width
    animation_->setEndValue(body_->sizeHint().height());
    animation_->start();
}

void CardWidget::expand_when_seen() {
    if (is_expanded_) return;
    is_expanded_ = true;
    header_->set_expanded(true);
    emit toggle_state_changed();
}

void CardWidget::start_typing() { header_->brand->input->setFocus(); }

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

void CardWidget::apply_thumbnail_background() {
    header_->artwork->set_background(thumbnail_css(record_.thumbnail_bg_color, settings_));
}

void CardWidget::refresh_thumbnail_default_option() {
    if (record_.thumbnail_bg_color.isEmpty()) apply_thumbnail_background();
}

void CardWidget::handle_viewport_visibility(bool is_visible) {
    if (is_visible == is_in_viewport_) return;
    is_in_viewport_ = is_visible;
    if (is_visible || !is_currently_running) header_->artwork->set_in_view(is_visible);
    if (is_visible && is_expanded_ && (!body_ || body_->maximumHeight() == 0)) open_body();
}

// --- Saving ----------------------------------------------------------------------------------------------------------

void CardWidget::request_save() { save_timer_.start(); }

void CardWidget::write_pending_save() {
    if (!save_timer_.isActive()) return;
    save_timer_.stop();
    announce();
}

void CardWidget::apply_typed_design_id() {
    const QString typed = header_->design_id->design_id_input->text();
    if (typed.trimmed() != record_.design_id) apply_design_id(typed, false, false);
}

void CardWidget::announce() {
    if (!card_id.isEmpty()) emit data_changed(card_id, card_number_, get_data());
}
