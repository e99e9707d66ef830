#pragma once

#include "automation/browser.h"
#include "cards/card_host.h"
#include "store/card_saver.h"
#include "store/templates_file.h"
#include "widgets/page.h"

#include <QPointer>
#include <QSettings>
#include <QTimer>

#include <functional>

class AutomationQueue;
class CardList;
class CardLoader;
class ImportProgressDialog;
class ListControls;
class QStackedWidget;
class QueueMonitor;
class UploaderToolbar;

/// The page on which a seller spends the day: the cards, and the automation that uploads them. It puts the parts
/// together; each does its own work.
class UploaderPage : public Page, public CardHost {
    Q_OBJECT

public:
    explicit UploaderPage(QSettings& settings, QWidget* parent = nullptr);

    // For the Settings page
    bool is_automation_active() const;                        ///< running or paused
    void close_browser(const std::function<void()>& closed);  ///< may call back from any thread
    void refresh_thumbnail_default_color();

    // For the cards
    bool is_queued_or_running(const CardWidget& card) const override;
    void toggle_pause_from_card(CardWidget& card) override;

    int save_all_cards_to_db() override;
    void prepare_for_shutdown() override;
    void finish_shutdown() override;

protected:
    void visited() override { reload_templates_from_disk(); }

private:
    std::unique_ptr<DatabaseManager> open_store();
    void setup_ui();
    void connect_toolbar();
    void connect_list();

    void reload_templates_from_disk();
    void load_cards_from_db();
    void show_load_failure(const QString& reason);
    void finish_load(const QStringList& problems);
    void show_store_failure(const QString& reason);

    void add_new_card();
    void delete_selected_cards();
    void update_selection_counts();
    void refresh_automation_buttons();

    QSettings& settings_;
    QString store_problem_;  ///< why there is no store
    CardSaver saver_;
    TemplatesFile templates_file_;
    Browser browser_;

    UploaderToolbar* toolbar_ = nullptr;
    ListControls* controls_ = nullptr;
    QStackedWidget* content_stack_ = nullptr;
    CardList* list_ = nullptr;
    CardLoader* loader_ = nullptr;
    AutomationQueue* queue_ = nullptr;
    QueueMonitor* monitor_ = nullptr;
    QTimer load_timer_;  ///< until the cards are read
    QPointer<ImportProgressDialog> progress_dialog_;
    bool store_failure_shown_ = false;
};
