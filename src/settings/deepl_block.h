#pragma once

#include "settings/deepl_usage_panel.h"
#include "settings/key_block.h"

/// The key of the translation service, and what is left of its account.
class DeepLBlock : public KeyBlock {
    Q_OBJECT

public:
    DeepLBlock(QSettings& settings, ServiceKeys& keys);

protected:
    void show_stored() override;
    void forget_stored() override;
    void set_edit_mode() override;
    void save() override;

private:
    void show_mode(bool editing);
    void set_view_mode();
    void show_key();
    void on_validation_complete(const QString& key, bool valid, const QString& message,
                                const std::optional<UsageData>& usage);
    void refresh_usage();
    void on_usage_refreshed(const QString& key, const std::optional<UsageData>& usage, const QString& message);
    void update_usage_display(const UsageData& usage);

    SecretField* key_;
    DeepLUsagePanel* usage_;
    QPushButton* refresh_btn_;
    QString pending_usage_key_;  ///< the key whose usage is being asked for
};
