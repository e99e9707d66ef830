#pragma once

#include "store/records/template_record.h"

#include <QFrame>

class QHBoxLayout;
class QLabel;
class QListWidget;
class QListWidgetItem;
class QPushButton;
class SearchLineEdit;

/// Panel with a searchable list of templates, and buttons to add, duplicate and delete templates.
class TemplateListPanel : public QFrame {
    Q_OBJECT

public:
    TemplateListPanel();

    /// Lists the readable templates and selects the one with `current_id`. If there is no such template, selects the
    /// first one that matches the search.
    void show_templates(const Templates& templates, const QString& current_id);
    /// Adds the template at the end and selects it.
    void add_template(const QString& id, const TemplateRecord& record);
    void remove_current();
    /// Selects the template. If the list doesn't contain it yet, adds it according to the order of `templates`.
    void make_current(const QString& id, const Templates& templates);
    void set_current_label(const QString& label);

    QString current_id() const;  ///< null if no template is selected

    QPushButton* add_template_btn = nullptr;
    QPushButton* duplicate_template_btn = nullptr;
    QPushButton* delete_template_btn = nullptr;

signals:
    void current_changed();

private:
    QHBoxLayout* create_title();
    QHBoxLayout* create_buttons();
    QListWidgetItem* insert(int row, const QString& id, const TemplateRecord& record);
    void filter_templates(const QString& search_text);
    void update_empty_text();
    void reselect_current();
    void on_current_changed();

    SearchLineEdit* search_templates_input_;
    QListWidget* template_list_;
    QLabel* empty_text_;  ///< message shown if there are no templates or none matches the search
};
