#pragma once

#include "settings/key_block.h"

class QComboBox;

/// Settings block with the API key and the model of the AI service that writes and translates listings.
class GeminiBlock : public KeyBlock {
    Q_OBJECT

public:
    GeminiBlock(QSettings& settings, ServiceKeys& keys);

protected:
    void show_stored() override;
    void forget_stored() override;
    void set_edit_mode() override;
    void save() override;

private:
    QWidget* create_model_row();
    void show_mode(bool editing);
    void set_view_mode();
    void on_validation_complete(const QString& key, const TaskResult<QStringList>& models);
    void populate_model_combobox(const QStringList& models);
    void on_model_selection_changed(const QString& model);

    SecretField* key_;
    QComboBox* model_combo_;
    QWidget* model_row_;
};
