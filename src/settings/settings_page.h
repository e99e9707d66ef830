#pragma once

#include "services/deepl_usage.h"
#include "services/service_keys.h"
#include "settings/backup_actions.h"
#include "settings/clear_browser_button.h"
#include "settings/update_actions.h"
#include "widgets/page.h"

#include <QSettings>

#include <functional>

class QTabWidget;
class SettingsBlock;
class SettingsTab;

/// Page with the settings, such as the login, the service keys and the automation's speed.
class SettingsPage : public Page {
    Q_OBJECT

public:
    /// Access to the other parts of the program that settings affect.
    struct Program {
        ServiceKeys& keys;
        DeepLUsage& deepl_usage;
        ClearBrowserButton::Browser browser;
        BackupActions::Program shared;
        std::function<void()> refresh_thumbnail_default_color;  ///< applies a changed default color to thumbnails
    };

    SettingsPage(QSettings& settings, Program program, QWidget* parent = nullptr);

    void load_settings();  ///< updates all tabs to show the stored values
    QStringList save(CloseReason reason) override;

    // These functions reload the preferred colors or the default prices from their file and show them.
    void reload_color_preferences_ui();
    void reload_price_defaults_ui();

protected:
    void on_visited() override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void setup_ui();
    void fill_general_tab(SettingsTab& tab);
    SettingsBlock* create_backup_block();
    void reload_settings_live(const QList<BackupItem>& items);
    void fill_marketplace_tab(SettingsTab& tab);
    void fill_api_settings_tab(SettingsTab& tab);
    void fill_customization_tab(SettingsTab& tab);
    void fill_advanced_tab(SettingsTab& tab);
    void open_current_tab();

    QSettings& settings_;
    const Program program_;
    UpdateActions* const updates_;
    QTabWidget* tabs_ = nullptr;
};
