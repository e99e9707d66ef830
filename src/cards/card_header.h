#pragma once

#include "cards/artwork_area.h"
#include "cards/design_id_row.h"
#include "cards/field_editor.h"
#include "cards/run_controls.h"
#include "cards/thumbnail_color_combo.h"
#include "store/records/card_value_kind.h"
#include "store/records/text_rules.h"
#include "widgets/clickable_frame.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

#include <array>

/// Part of a card that is always visible: artwork, number, language indicators, run controls, Brand and Title.
/// CardWidget connects these widgets to the card.
class CardHeader : public ClickableHeaderFrame {
    Q_OBJECT

public:
    CardHeader(QSettings& settings, ArtworkCache& artwork_cache, QWidget* parent = nullptr);

    QCheckBox* const selection_check;
    ArtworkArea* const artwork;
    ThumbnailColorCombo* const thumbnail_bg_combo;
    DesignIdRow* const design_id;
    QPushButton* const toggle_button;
    QPushButton* const duplicate_button;
    QPushButton* const cancel_edit_button;
    QPushButton* const delete_button;
    RunControls* const run_controls;
    FieldEditor* const brand;
    FieldEditor* const title;

    void set_number(int number);
    void set_expanded(bool is_expanded);
    void set_current_language(int language);
    void set_language_status(int language, text_rules::LanguageStatus status);

signals:
    void language_clicked(int language);
    void apply_requested(
        const CardValueKind& value);  ///< emitted when the user copies `value` to all other selected cards

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void show_title();
    QWidget* create_top_row();
    class QLayout* create_details();
    class QLayout* create_shared_fields();
    QPushButton* create_apply_button(const CardValueKind& value);

    /// Field for Brand or Title, which shows the text in the current language.
    struct SharedField {
        FieldEditor* editor;
        QLabel* label;
        QPushButton* apply_button;
    };

    std::array<class ClickableLanguageLabel*, LANGUAGE_COUNT> lang_status_indicators_{};
    QLabel* const card_title_label_;
    int number_ = 0;
    QList<SharedField> shared_fields_;
};
