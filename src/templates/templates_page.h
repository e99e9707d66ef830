#pragma once

#include "catalog/user_catalog.h"
#include "store/templates/template_history.h"
#include "widgets/page.h"

class CardDeck;
class QStackedWidget;
class QVBoxLayout;
class TemplateEditor;
class TemplateListPanel;
class UndoLine;

/// Where the user keeps the templates and edits one at a time. There is no save button: what is changed counts at once.
class TemplatesPage : public Page {
    Q_OBJECT

public:
    TemplatesPage(TemplateStore& templates, UserCatalog& catalog, const CardDeck& deck, QWidget* parent = nullptr);

    QStringList save(Ending ending) override;

protected:
    void visited() override;
    void paintEvent(QPaintEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void show_templates();
    void show_current();
    void keep_changes(const QString& what);
    void undo();
    void reword_undo_line();
    void end_undo();
    void make_room_for_undo_line();

    void add_new_template();
    void duplicate_template();
    void delete_template();
    void tell_damaged_file();
    void tell_failed_save(const QString& reason);

    TemplateStore& templates_;
    UserCatalog& catalog_;
    const CardDeck& deck_;
    QString current_template_id_;  ///< of the one in the editor
    TemplateListPanel* list_panel_;
    TemplateEditor* editor_;
    QStackedWidget* editor_stack_;
    TemplateHistory history_;
    QVBoxLayout* right_column_;
    UndoLine* undo_line_;
};
