#pragma once

#include "store/list/card_loader.h"
#include "widgets/busy_pointer.h"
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
struct ProgramParts;
struct ServiceNotice;

/// The page on which a seller spends the day: the cards, and the automation that uploads them. It puts the parts
/// together; each does its own work.
class UploaderPage : public Page {
    Q_OBJECT

public:
    explicit UploaderPage(ProgramParts& parts, QWidget* parent = nullptr);

    // For the Settings page
    bool uses_browser() const;    ///< a run that was paused between two listings does not
    bool has_automation() const;  ///< running, paused or about to run
    void load_stored_cards();     ///< whatever the settings say of them
    void refresh_thumbnail_default_color();

    void entered_backwards() override;
    bool would_lose_work() const override;
    bool ask_about_work() override;
    QStringList save(Ending ending) override;
    void prepare_for_shutdown() override;

protected:
    void visited() override;

private:
    void setup_ui();
    void connect_toolbar();
    void connect_list();
    void connect_card_tools();

    void load_cards_from_db();
    void take_in_late_settings();
    void show_load_progress(int processed, int total);
    void show_notice(const ServiceNotice& notice);
    void close_load_messages();
    void show_load_failure(const QString& reason);
    void show_held_store(const QString& reason);
    void finish_load(const QStringList& problems);
    void tell_of_listings_brought_back();
    void drop_work();
    void show_store_failure(const QString& reason);
    void show_deletion_failure(const QString& reason);
    void show_replaced_store(const ReplacedStore& store);
    void tell_of_replaced_store(const ReplacedStore& store, const QString& backup = {});
    void forget_copy(const QString& copy);
    void show_newer_store();
    void show_lost_changes();

    void add_new_card();
    void delete_selected_cards();
    void update_selection_counts();
    void refresh_automation_buttons();

    ProgramParts& parts_;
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
    std::optional<BusyPointer> busy_pointer_;
    SpreadsheetActions* spreadsheets_ = nullptr;
    QTimer load_timer_;         ///< until the cards are read
    bool brings_back_ = false;  ///< listings of which no close has decided
    bool has_loaded_ = false;   ///< and the user has seen them
    QPointer<ImportProgressDialog> progress_dialog_;
    QPointer<InfoDialog> late_message_;  ///< that the listings are not there yet
};
