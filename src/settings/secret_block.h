#pragma once

#include "services/service_keys.h"
#include "settings/secret_field.h"
#include "settings/settings_block.h"
#include "widgets/status_line.h"

class QGridLayout;
class QPushButton;

/// Base class of settings blocks for a login or an API key. It shows either input fields, or masked values with buttons
/// to edit and delete them.
class SecretBlock : public SettingsBlock {
    Q_OBJECT

public:
    /// Shows the stored values in the next iteration of the event loop. Decrypting them is slow, and opening the
    /// Settings page must not wait for it.
    void load() final;

protected:
    struct SaveButton {
        QString icon;
        QString text;
    };
    SecretBlock(QSettings& settings, const Heading& heading, QSize size, const SaveButton& save,
                StatusLine* status_line);

    SecretField* add_field(const QString& caption, SecretField* field);

    virtual void show_stored() = 0;
    virtual void forget_stored() = 0;  ///< deletes the stored values without asking for confirmation
    virtual void set_edit_mode() = 0;
    virtual void save() = 0;

    bool is_editing() const;
    void show_fields(bool editing);             ///< shows input fields or masked values, and clears `status_`
    void show_unreadable(const QString& noun);  ///< shows that the stored `noun`, such as "key", can't be decrypted
    /// Writes the settings file. Shows `success` or an error message for `time`. Returns whether the file was written.
    bool save_and_report(const QString& success, std::chrono::milliseconds time);

    QPushButton* const delete_btn_;
    QPushButton* const edit_btn_;
    QPushButton* const save_btn_;
    StatusLine* const status_;

private:
    QGridLayout* fields_layout_;
    QList<SecretField*> fields_;
};
