#include "cards/card_header.h"

#include "cards/apply_button.h"
#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "widgets/button.h"
#include "widgets/clickable_label.h"
#include "widgets/folding_row.h"
#include "widgets/style_property.h"

#include <QGridLayout>

using namespace Qt::StringLiterals;

namespace {

QPushButton* icon_button(const QString& icon, const QString& name) {
    return make_button(
        {.icon = icon, .icon_color = AppConfig::SUBTLE_TEXT_COLOR, .name = name, .ignores_double_click = true});
}

QString status_name(text_rules::LanguageStatus status) {
    switch (status) {
        case text_rules::LanguageStatus::Ok:
            return u"ok"_s;
        case text_rules::LanguageStatus::Error:
            return u"error"_s;
        case text_rules::LanguageStatus::Neutral:
            break;
    }
    return u"neutral"_s;
}

}  // namespace

CardHeader::CardHeader(QSettings& settings, ArtworkCache& artwork_cache, QWidget* parent)
    : ClickableHeaderFrame(parent),
      selection_check(new QCheckBox),
      artwork(new ArtworkArea(settings, artwork_cache)),
      thumbnail_bg_combo(new ThumbnailColorCombo),
      design_id(new DesignIdRow),
      toggle_button(make_button({.name = u"Expand or collapse this listing"_s, .ignores_double_click = true})),
      duplicate_button(icon_button(u"fa5s.copy"_s, u"Duplicate this listing"_s)),
      cancel_edit_button(icon_button(u"fa5s.unlink"_s, u"Reset edit mode (treat as new listing)"_s)),
      delete_button(icon_button(u"fa5s.trash-alt"_s, u"Delete this listing"_s)),
      run_controls(new RunControls),
      brand(new FieldEditor(Field::Brand, this)),
      title(new FieldEditor(Field::Title, this)),
      card_title_label_(new QLabel) {
    setObjectName(u"HeaderFrame"_s);
    setCursor(Qt::PointingHandCursor);
    selection_check->setCursor(Qt::PointingHandCursor);
    selection_check->setAccessibleName(u"Select this listing"_s);
    toggle_button->setCheckable(true);

    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(10, 10, 15, 10);
    row->setSpacing(15);
    row->addWidget(selection_check);
    row->addWidget(artwork);
    auto* const column = new QVBoxLayout;
    column->setSpacing(10);
    auto* const details = new QVBoxLayout;
    details->setSpacing(0);
    details->addWidget(create_top_row());
    details->addLayout(create_details());
    // Reduces the spacing, since the run controls already have a margin of PROGRESS_HEIGHT at the top.
    details->addSpacing(column->spacing() - RunControls::PROGRESS_HEIGHT);
    details->addWidget(run_controls);
    column->addLayout(details);
    column->addLayout(create_shared_fields());
    row->addLayout(column, 1);
    set_current_language(0);
}

QWidget* CardHeader::create_top_row() {
    card_title_label_->setObjectName(u"CardTitle"_s);
    auto* const name = new QHBoxLayout;
    name->addWidget(card_title_label_);

    auto* const indicators = new QHBoxLayout;
    indicators->setSpacing(5);
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const QString code = language_code(language);
        auto* const indicator = new ClickableLanguageLabel(code.toUpper(), code);
        indicator->setObjectName(u"LanguageStatusIndicator"_s);
        indicator->setFixedSize(35, 25);
        indicator->setAlignment(Qt::AlignCenter);
        indicator->setToolTip(u"Switch to "_s + language_name(language));
        connect(indicator, &ClickableLanguageLabel::clicked, this,
                [this, language] { emit language_clicked(language); });
        indicators->addWidget(indicator);
        lang_status_indicators_[static_cast<std::size_t>(language)] = indicator;
    }
    auto* const controls = new QHBoxLayout;
    controls->setSpacing(5);
    controls->addStretch();
    controls->addLayout(indicators);
    controls->addWidget(
        make_button_row({toggle_button, duplicate_button, cancel_edit_button, delete_button}, controls->spacing()));
    return new FoldingRow(name, controls, 10);
}

/// Creates the rows below the title. They use the full width, so that the Design ID fits into a narrow window.
QLayout* CardHeader::create_details() {
    auto* const colors = new QHBoxLayout;
    colors->setSpacing(8);
    auto* const label = new QLabel(u"Background Color"_s);
    label->setObjectName(u"ThumbnailBgLabel"_s);
    thumbnail_bg_combo->setAccessibleName(u"Background Color"_s);
    colors->addWidget(label);
    colors->addWidget(thumbnail_bg_combo);
    colors->addWidget(create_apply_button({CardValueKind::BackgroundColor}));
    colors->addStretch();

    auto* const column = new QVBoxLayout;
    column->setSpacing(5);
    column->addWidget(artwork->image_path_label);
    column->addWidget(artwork->image_info_label);
    column->addLayout(colors);
    column->addWidget(design_id);
    return column;
}

QLayout* CardHeader::create_shared_fields() {
    auto* const grid = new QGridLayout;
    grid->setSpacing(5);
    int column = 0;
    for (FieldEditor* const editor : {brand, title}) {
        const SharedField shared{editor, new QLabel, create_apply_button({CardValueKind::Text, editor->field})};
        shared_fields_.append(shared);
        editor->input->setObjectName(u"GlobalLineEdit"_s);
        editor->input->setAccessibleName(field_name(editor->field));
        grid->addWidget(shared.label, 0, column);
        grid->addWidget(shared.apply_button, 0, column + 1);
        grid->addWidget(editor->input, 0, column + 2);
        grid->addWidget(editor->counter, 1, column, 1, 3, Qt::AlignRight);
        grid->setColumnStretch(column + 2, 1);
        column += 3;
    }
    return grid;
}

QPushButton* CardHeader::create_apply_button(const CardValueKind& value) {
    QPushButton* const button = make_apply_button(value);
    connect(button, &QPushButton::clicked, this, [this, value] { emit apply_requested(value); });
    return button;
}

void CardHeader::set_number(int number) {
    number_ = number;
    show_title();
}

/// Shortens the title in a narrow card, where the full title would push the buttons to another line.
void CardHeader::show_title() {
    constexpr int MIN_WIDTH_FOR_FULL_TITLE = 740;
    card_title_label_->setText((width() < MIN_WIDTH_FOR_FULL_TITLE ? u"#%1"_s : u"Listing #%1"_s).arg(number_));
}

void CardHeader::resizeEvent(QResizeEvent* event) {
    show_title();
    ClickableHeaderFrame::resizeEvent(event);
}

void CardHeader::set_expanded(bool is_expanded) {
    toggle_button->setChecked(is_expanded);
    set_text_and_icon(*toggle_button, {}, is_expanded ? u"fa5s.chevron-down"_s : u"fa5s.chevron-up"_s,
                      AppConfig::TEXT_COLOR);
}

void CardHeader::set_current_language(int language) {
    const QString code = language_code(language).toUpper();
    for (const auto& [editor, label, apply_button] : std::as_const(shared_fields_)) {
        label->setText(u"%1 (%2)"_s.arg(field_name(editor->field), code));
        set_apply_button_description(*apply_button, {CardValueKind::Text, editor->field}, language);
    }
    for (int i = 0; i < LANGUAGE_COUNT; ++i)
        set_style_property(lang_status_indicators_[static_cast<std::size_t>(i)], "selected", i == language);
}

void CardHeader::set_language_status(int language, text_rules::LanguageStatus status) {
    set_style_property(lang_status_indicators_[static_cast<std::size_t>(language)], "status", status_name(status));
}
