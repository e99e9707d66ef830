#pragma once

#include "cards/field_editor.h"
#include "cards/template_combo.h"
#include "store/list/card.h"
#include "store/records/template_record.h"

#include <QFrame>

#include <array>

class CopyLanguages;
class QTabWidget;
class ServiceActions;

/// The part of a card that opens: texts in six languages, copying between them, the template. It is built when the
/// card is first opened. It shows what the card gives it and tells what the user did.
class CardBody : public QFrame {
    Q_OBJECT

public:
    explicit CardBody(QWidget* parent = nullptr);

    void show_text(int language, Field field, const QString& text);
    void set_current_language(int language);
    void show_template(const Card& card);
    void show_services(const Card& card);  ///< what they do for it
    void forget_typing();                  ///< it was for another card
    QList<QWidget*> inputs() const;

signals:
    void text_edited(int language, Field field, const QString& text);
    void language_changed(int language);
    void template_chosen(const QString& id);  ///< null: the placeholder
    void copy_requested(int source, int destination);
    void apply_requested(const CardValue& value);  ///< to the other selected cards
    void clear_current_requested();
    void clear_all_requested();
    void texts_requested(Card::TextRequest request, int source);  ///< from a service

private:
    QFrame* create_copy_controls();
    QTabWidget* create_tabs();
    QWidget* create_tab(int language);
    QWidget* create_actions();
    class QPushButton* create_apply_button(const CardValue& value, int language = -1);

    CopyLanguages* copying_ = nullptr;
    TemplateCombo* template_combo_ = nullptr;
    class ElidedLabel* template_note_ = nullptr;
    QTabWidget* tab_widget_ = nullptr;
    std::array<QList<FieldEditor*>, LANGUAGE_COUNT> tab_fields_;
    ServiceActions* service_actions_ = nullptr;
};
