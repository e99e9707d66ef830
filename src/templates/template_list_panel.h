#pragma once

#include "store/records/template_record.h"

#include <QFrame>

class QHBoxLayout;
class QLabel;
class QListWidget;
class QListWidgetItem;
class QPushButton;
class SearchLineEdit;

/// All templates by name, with a search, and the buttons that add, copy and delete one.
class TemplateListPanel : public QFrame {
    Q_OBJECT

public:
    TemplateListPanel();

    void show_templates(const Templates& templates, const QString& current_id);  ///< else the first one is current
    void add_template(const QString& id, const TemplateRecord& record);          ///< at the end; makes it current
    void remove_current();
    void make_current(const QString& id, const Templates& templates);  ///< one that came back gets its place again
    void set_current_label(const QString& label);

    QString current_id() const;  ///< null when there is none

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
    void keep_current_marked();
    void on_current_changed();

    SearchLineEdit* search_templates_input_;
    QListWidget* template_list_;
    QLabel* empty_text_;  ///< shown in place of templates
};
