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

/// Page that lists the templates and shows one of them in an editor. There is no save button: changes are saved
/// automatically.
class TemplatesPage : public Page {
    Q_OBJECT

public:
    TemplatesPage(TemplateStore& templates, UserCatalog& catalog, const CardDeck& deck, QWidget* parent = nullptr);

    QStringList save(CloseReason reason) override;

protected:
    void on_visited() override;
    void paintEvent(QPaintEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void show_templates();
    void show_current();
    void store_changes(const QString& description);
    void undo();
    void update_undo_line();
    void clear_undo();
    void make_room_for_undo_line();

    void add_new_template();
    void duplicate_template();
    void delete_template();
    void show_damaged_file();
    void show_failed_save(const QString& reason);

    TemplateStore& templates_;
    UserCatalog& catalog_;
    const CardDeck& deck_;
    QString current_template_id_;  ///< ID of the template in the editor; null if none is open
    TemplateListPanel* list_panel_;
    TemplateEditor* editor_;
    QStackedWidget* editor_stack_;
    TemplateHistory history_;
    QVBoxLayout* right_column_;
    UndoLine* undo_line_;
};
