#include "cards/card_body.h"

#include "cards/apply_button.h"
#include "cards/copy_language_selector.h"
#include "cards/service_actions.h"
#include "foundation/app_config.h"
#include "store/records/run_notices.h"
#include "widgets/button.h"
#include "widgets/elided_label.h"
#include "widgets/folding_row.h"
#include "widgets/style_property.h"
#include "widgets/styled_combo_box.h"
#include "widgets/wheel.h"

#include <QPushButton>
#include <QSignalBlocker>
#include <QTabBar>
#include <QTabWidget>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int SPACING = 10;

QHBoxLayout* make_row(const QList<QWidget*>& widgets) {
    auto* const row = new QHBoxLayout;
    row->setSpacing(SPACING);
    for (QWidget* const widget : widgets) row->addWidget(widget);
    return row;
}

}  // namespace

CardBody::CardBody(QWidget* parent) : QFrame(parent), service_actions_(new ServiceActions(this)) {
    setObjectName(u"ContentFrame"_s);
    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(20, 15, 20, 20);
    column->setSpacing(15);
    auto* const language_section = new QVBoxLayout;
    language_section->setSpacing(10);
    language_section->addWidget(create_copy_controls());
    template_note_ = new ElidedLabel;
    template_note_->setObjectName(u"TemplateNote"_s);
    template_note_->setAlignment(Qt::AlignRight);
    template_note_->hide();
    language_section->addWidget(template_note_);
    tab_widget_ = create_tabs();
    language_section->addWidget(tab_widget_);
    column->addLayout(language_section);
    column->addWidget(create_actions());
    connect(service_actions_, &ServiceActions::requested, this,
            [this](Card::TextRequest request) { emit texts_requested(request, copying_->source()); });
}

QFrame* CardBody::create_copy_controls() {
    copying_ = new CopyLanguageSelector(150, this);
    const auto show_source = [this] { service_actions_->show_source_language(copying_->source()); };
    connect(copying_, &CopyLanguageSelector::source_changed, service_actions_, show_source);
    show_source();
    QPushButton* const copy =
        make_button({.text = u"Copy Listing"_s, .icon = u"fa5s.copy"_s, .icon_color = AppConfig::TEXT_COLOR});
    connect(copy, &QPushButton::clicked, this,
            [this] { emit copy_requested(copying_->source(), copying_->destination()); });

    template_combo_ = new TemplateCombo;
    connect(template_combo_, &TemplateCombo::template_chosen, this, &CardBody::template_chosen);

    auto* const copying =
        make_row({new QLabel(u"Copy From"_s), copying_->source_combo, new QLabel(u"To"_s), copying_->dest_combo, copy});
    copying->addStretch();
    auto* const choice =
        make_row({new QLabel(u"Apply Template:"_s), template_combo_, create_apply_button({CardValueKind::Template})});
    choice->insertStretch(0, 1);
    // Give the box nearly all of the free space, up to its maximum width, which fits the longest template name.
    choice->setStretchFactor(template_combo_, 100);
    auto* const frame = new FoldingRow(copying, choice, SPACING);
    frame->setObjectName(u"CopyControlsFrame"_s);
    frame->layout()->setContentsMargins(10, 10, 10, 10);
    return frame;
}

QTabWidget* CardBody::create_tabs() {
    auto* const tabs = new QTabWidget;
    // Places the tab bar before the pages in the Tab order. By default, the tab widget is a separate Tab stop after the
    // last field and sends the focus back to the tab bar, in an endless loop.
    tabs->setFocusProxy(nullptr);
    tabs->setFocusPolicy(Qt::NoFocus);
    tabs->tabBar()->lower();
    tabs->tabBar()->setElideMode(Qt::ElideNone);
    tabs->tabBar()->setCursor(Qt::PointingHandCursor);
    ignore_wheel(tabs->tabBar());
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        tabs->addTab(create_tab(language), language_name(language));
    connect(tabs, &QTabWidget::currentChanged, this, &CardBody::language_changed);
    return tabs;
}

QWidget* CardBody::create_tab(int language) {
    auto* const page = new QWidget;
    auto* const column = new QVBoxLayout(page);
    column->setSpacing(10);
    const QString code = language_code(language).toUpper();
    for (const ListingField& details : LISTING_FIELDS) {
        const Field field = details.field;
        if (field == Field::Brand || field == Field::Title) continue;  // these are in the card's header
        auto* const editor = new FieldEditor(field, this);
        const QString name = u"%1 (%2)"_s.arg(field_name(field), code);
        editor->input->setAccessibleName(name);
        auto* const heading = new QHBoxLayout;
        heading->setSpacing(2);
        heading->addWidget(new QLabel(name));
        heading->addWidget(create_apply_button({CardValueKind::Text, field}, language));
        heading->addStretch();
        heading->addWidget(editor->counter);
        column->addLayout(heading);
        column->addWidget(editor->input);
        connect(editor, &FieldEditor::edited, this,
                [this, language, field](const QString& text) { emit text_edited(language, field, text); });
        tab_fields_[static_cast<std::size_t>(language)].append(editor);
    }
    return page;
}

QWidget* CardBody::create_actions() {
    QPushButton* const clear_current = make_button({.text = u"Clear Current Language"_s,
                                                    .icon = u"fa5s.eraser"_s,
                                                    .icon_color = AppConfig::TEXT_COLOR,
                                                    .object_name = u"ClearCurrentBtn"_s});
    QPushButton* const clear_all = make_button({.text = u"Clear All Languages"_s,
                                                .icon = u"fa5s.trash-restore"_s,
                                                .icon_color = AppConfig::DANGER_COLOR,
                                                .object_name = u"ClearAllBtn"_s});
    connect(clear_current, &QPushButton::clicked, this, &CardBody::clear_current_requested);
    connect(clear_all, &QPushButton::clicked, this, &CardBody::clear_all_requested);
    QLabel* const status = service_actions_->translation_status_label;
    auto* const services = make_row({service_actions_->deepl_translate_btn, service_actions_->translate_btn,
                                     service_actions_->generate_listing_btn});
    auto* const rest = make_row({status, clear_current, clear_all});
    rest->setStretchFactor(status, 1);
    return new FoldingRow(services, rest, SPACING);
}

QPushButton* CardBody::create_apply_button(const CardValueKind& value, int language) {
    QPushButton* const button = make_apply_button(value, language);
    connect(button, &QPushButton::clicked, this, [this, value] { emit apply_requested(value); });
    return button;
}

void CardBody::set_current_language(int language) {
    const QSignalBlocker blocker(tab_widget_);
    tab_widget_->setCurrentIndex(language);
    copying_->start_from(language);
}

void CardBody::show_text(int language, Field field, const QString& text) {
    for (FieldEditor* const editor : tab_fields_.at(static_cast<std::size_t>(language)))
        if (editor->field == field) editor->show_text(text);
}

void CardBody::show_template(const Card& card) {
    const QString choice = card.template_choice();
    template_combo_->show_choice(card.templates(), choice, card.record().template_name);
    const bool is_custom = choice == CUSTOM_SETTINGS_ID;
    template_note_->show_text(is_custom ? CUSTOM_SETTINGS_HINT : NO_COUNTRY);
    set_style_property(template_note_, "warning", !is_custom);
    template_note_->setVisible(is_custom || card.has_template_without_country());
}

void CardBody::show_services(const Card& card) { service_actions_->show_state(card); }

void CardBody::clear_undo_history() {
    for (const QList<FieldEditor*>& editors : tab_fields_)
        for (FieldEditor* const editor : editors) editor->clear_undo_history();
}

QList<QWidget*> CardBody::inputs() const {
    QList<QWidget*> inputs;
    for (const QList<FieldEditor*>& editors : tab_fields_)
        for (const FieldEditor* const editor : editors) inputs.append(editor->input);
    return inputs;
}
