#pragma once

#include "cards/field_editor.h"
#include "cards/template_combo.h"
#include "store/list/card.h"
#include "store/records/template_record.h"

#include <QFrame>

#include <array>

class CopyLanguageSelector;
class QTabWidget;
class ServiceActions;

/// Expandable part of a card, with its texts except Brand and Title in six languages, controls to copy and translate
/// texts, and the template. It shows the data passed to its functions and emits signals for the user's actions, but
/// doesn't change the card.
class CardBody : public QFrame {
    Q_OBJECT

public:
    explicit CardBody(QWidget* parent = nullptr);

    void show_text(int language, Field field, const QString& text);
    void set_current_language(int language);
    void show_template(const Card& card);
    void show_services(const Card& card);  ///< updates the buttons and message for writing and translating texts
    void clear_undo_history();             ///< prevents undo from restoring another card's texts
    QList<QWidget*> inputs() const;

signals:
    void text_edited(int language, Field field, const QString& text);
    void language_changed(int language);
    void template_chosen(const QString& id);  ///< `id` is null if the user chose "Please select a template"
    void copy_requested(int source, int destination);
    void apply_requested(
        const CardValueKind& value);  ///< emitted when the user copies `value` to all other selected cards
    void clear_current_requested();
    void clear_all_requested();
    /// Emitted when the user asks a service to write or translate texts. `source` is the index of the language to
    /// translate from.
    void texts_requested(Card::TextRequest request, int source);

private:
    QFrame* create_copy_controls();
    QTabWidget* create_tabs();
    QWidget* create_tab(int language);
    QWidget* create_actions();
    class QPushButton* create_apply_button(const CardValueKind& value, int language = -1);

    CopyLanguageSelector* copying_ = nullptr;
    TemplateCombo* template_combo_ = nullptr;
    class ElidedLabel* template_note_ = nullptr;
    QTabWidget* tab_widget_ = nullptr;
    std::array<QList<FieldEditor*>, LANGUAGE_COUNT> tab_fields_;
    ServiceActions* service_actions_ = nullptr;
};
