#pragma once

#include "store/list/card_loader.h"
#include "widgets/busy_cursor.h"
#include "widgets/page.h"

#include <QPointer>
#include <QTimer>

#include <optional>

class AutomationQueue;
class BulkCopyBar;
class CardList;
class ImportProgressDialog;
class InfoDialog;
class ListControls;
class QStackedWidget;
class QueueMonitor;
class SpreadsheetActions;
class UndoLine;
class UploaderFooter;
class UploaderToolbar;
struct AppContext;
struct ServiceNotice;

/// Page with the listings' cards and the automation that uploads them. This class creates and connects the page's
/// widgets and shows messages about loading and saving.
class UploaderPage : public Page {
    Q_OBJECT

public:
    explicit UploaderPage(AppContext& context, QWidget* parent = nullptr);

    bool is_using_browser() const;      ///< whether the queue is running, or paused during a run
    bool is_automation_active() const;  ///< whether the queue is running, paused or about to start
    void load_stored_cards();           ///< loads all stored cards, for example after a backup was restored
    void refresh_thumbnail_default_color();

    void on_backtab_entered() override;
    bool has_unsaved_work() const override;
    bool confirm_close() override;
    QStringList save(CloseReason reason) override;
    void prepare_for_shutdown() override;

protected:
    void on_visited() override;

private:
    void setup_ui();
    QWidget* create_content();
    void connect_toolbar();
    void connect_list();
    void connect_bulk_actions();

    void load_cards_from_db();
    void apply_settings_loaded_late();
    void show_load_progress(int processed, int total);
    void show_notice(const ServiceNotice& notice);
    void close_load_messages();
    void show_load_failure(const QString& reason);
    void show_load_delay(const QString& reason);
    void finish_load(const QStringList& problems);
    void show_recovered_listings();
    bool would_lose_listings() const;
    qsizetype count_pending_uploads() const;
    void discard_session();
    void show_store_failure(const QString& reason);
    void show_deletion_failure(const QString& reason);
    void show_store_replacement(const StoreReplacement& store);
    void show_store_replacement_message(const StoreReplacement& store, const QString& backup = {});
    void mark_copy_as_read(const QString& copy);
    void show_newer_store();
    void show_lost_changes();

    void add_new_card();
    void delete_selected_cards();
    void update_selection_counts();
    void refresh_automation_buttons();

    AppContext& context_;
    CardLoader loader_;

    UploaderToolbar* toolbar_ = nullptr;
    ListControls* controls_ = nullptr;
    BulkCopyBar* bulk_copy_bar_ = nullptr;
    UploaderFooter* footer_ = nullptr;
    QStackedWidget* content_stack_ = nullptr;
    UndoLine* undo_line_ = nullptr;
    CardList* list_ = nullptr;
    AutomationQueue* queue_ = nullptr;
    QueueMonitor* monitor_ = nullptr;
    std::optional<BusyCursor> busy_cursor_;
    SpreadsheetActions* spreadsheets_ = nullptr;
    QTimer load_timer_;           ///< delays loading the cards, so that the window can appear first
    bool is_recovering_ = false;  ///< whether to load only the listings of a session that ended unexpectedly
    bool has_loaded_ = false;     ///< whether loading stored cards has finished at least once
    QPointer<ImportProgressDialog> progress_dialog_;
    QPointer<InfoDialog> load_message_;  ///< message that the listings aren't loaded yet or need a newer version
};
