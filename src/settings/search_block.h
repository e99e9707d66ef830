#pragma once

#include "settings/key_block.h"

/// Settings block with the API key of the web search and the ID of the search engine, which are verified together.
class SearchBlock : public KeyBlock {
    Q_OBJECT

public:
    SearchBlock(QSettings& settings, ServiceKeys& keys);

protected:
    void show_stored() override;
    void forget_stored() override;
    void set_edit_mode() override;
    void save() override;

private:
    void set_view_mode();
    void on_validation_complete(const QString& key, const QString& engine, const TaskResult<>& result);

    SecretField* key_;
    SecretField* engine_;
};
