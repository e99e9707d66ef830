#pragma once

#include "services/deepl_usage.h"
#include "settings/deepl_usage_panel.h"
#include "settings/key_block.h"

/// Settings block with the DeepL API key and the character usage of the DeepL account.
class DeepLBlock : public KeyBlock {
    Q_OBJECT

public:
    DeepLBlock(QSettings& settings, ServiceKeys& keys, DeepLUsage& usage);

protected:
    void show_stored() override;
    void forget_stored() override;
    void set_edit_mode() override;
    void save() override;

private:
    void show_mode(bool editing);
    void set_view_mode();
    void show_key();
    void on_validation_complete(const QString& key, const TaskResult<UsageData>& usage);
    void show_usage();

    SecretField* key_;
    DeepLUsage& usage_;
    DeepLUsagePanel* usage_panel_;
    QPushButton* refresh_btn_;
};
