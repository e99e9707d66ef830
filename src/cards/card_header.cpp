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
        {.icon = icon, .icon_color = AppConfig::SUBTLE_TEXT_COLOR, .name = name, .double_click_is_one = true});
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

CardHeader::CardHeader(QSettings& settings, ArtworkShelf& shelf, QWidget* parent)
    : ClickableHeaderFrame(parent),
      selection_check(new QCheckBox),
      artwork(new ArtworkArea(settings, shelf)),
      thumbnail_bg_combo(new ThumbnailColorCombo),
      design_id(new DesignIdRow),
      toggle_button(make_button({.name = u"Expand or collapse this listing"_s, .double_click_is_one = true})),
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
    auto* const about = new QVBoxLayout;
    about->setSpacing(0);
    about->addWidget(create_top_row());
    about->addLayout(create_details());
    about->addSpacing(column->spacing() - RunControls::PROGRESS_HEIGHT);  // the rest is in the row itself
    about->addWidget(run_controls);
    column->addLayout(about);
    column->addLayout(create_shared_fields());
    row->addLayout(column, 1);
    set_current_language(0);
}

QWidget* CardHeader::create_top_row() {
    card_title_label_->setObjectName(u"CardTitle"_s);
    auto* const name = new QHBoxLayout;
    name->addWidget(card_title_label_);

    auto* const marks = new QHBoxLayout;
    marks->setSpacing(5);
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const QString code = language_code(language);
        auto* const mark = new ClickableLanguageLabel(code.toUpper(), code);
        mark->setObjectName(u"LanguageStatusIndicator"_s);
        mark->setFixedSize(35, 25);
        mark->setAlignment(Qt::AlignCenter);
        mark->setToolTip(u"Switch to "_s + language_name(language));
        connect(mark, &ClickableLanguageLabel::clicked, this, [this, language] { emit language_clicked(language); });
        marks->addWidget(mark);
        lang_status_indicators_[static_cast<std::size_t>(language)] = mark;
    }
    auto* const controls = new QHBoxLayout;
    controls->setSpacing(5);
    controls->addStretch();
    controls->addLayout(marks);
    controls->addWidget(
        make_button_row({toggle_button, duplicate_button, cancel_edit_button, delete_button}, controls->spacing()));
    return new FoldingRow(name, controls, 10);
}

/// Below the title over the whole width, so that a narrow window has room for the design id.
QLayout* CardHeader::create_details() {
    auto* const colors = new QHBoxLayout;
    colors->setSpacing(8);
    auto* const label = new QLabel(u"Background Color"_s);
    label->setObjectName(u"ThumbnailBgLabel"_s);
    thumbnail_bg_combo->setAccessibleName(u"Background Color"_s);
    colors->addWidget(label);
    colors->addWidget(thumbnail_bg_combo);
    colors->addWidget(create_apply_button({CardValue::BackgroundColor}));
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
        const SharedField shared{editor, new QLabel, create_apply_button({CardValue::Text, editor->field})};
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

QPushButton* CardHeader::create_apply_button(const CardValue& value) {
    QPushButton* const button = make_apply_button(value);
    connect(button, &QPushButton::clicked, this, [this, value] { emit apply_requested(value); });
    return button;
}

void CardHeader::set_number(int number) {
    number_ = number;
    show_title();
}

/// With the whole title, a narrow card would need another line for its buttons.
void CardHeader::show_title() {
    constexpr int ROOM_FOR_ALL = 740;
    card_title_label_->setText((width() < ROOM_FOR_ALL ? u"#%1"_s : u"Listing #%1"_s).arg(number_));
}

void CardHeader::resizeEvent(QResizeEvent* event) {
    show_title();
    ClickableHeaderFrame::resizeEvent(event);
}

void CardHeader::set_expanded(bool is_expanded) {
    toggle_button->setChecked(is_expanded);
    set_face(*toggle_button, {}, is_expanded ? u"fa5s.chevron-down"_s : u"fa5s.chevron-up"_s, AppConfig::TEXT_COLOR);
}

void CardHeader::set_current_language(int language) {
    const QString code = language_code(language).toUpper();
    for (const auto& [editor, label, apply_button] : std::as_const(shared_fields_)) {
        label->setText(u"%1 (%2)"_s.arg(field_name(editor->field), code));
        name_apply_button(*apply_button, {CardValue::Text, editor->field}, language);
    }
    for (int i = 0; i < LANGUAGE_COUNT; ++i)
        set_look(lang_status_indicators_[static_cast<std::size_t>(i)], "selected", i == language);
}

void CardHeader::set_language_status(int language, text_rules::LanguageStatus status) {
    set_look(lang_status_indicators_[static_cast<std::size_t>(language)], "status", status_name(status));
}
