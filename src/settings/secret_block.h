#pragma once

#include "services/service_keys.h"
#include "settings/secret_field.h"
#include "settings/settings_block.h"
#include "widgets/status_line.h"

class QGridLayout;
class QPushButton;

/// A block whose values are stored encrypted. It shows them masked, or lets the user enter them.
class SecretBlock : public SettingsBlock {
    Q_OBJECT

public:
    /// Decrypting takes a moment, so each block waits for a turn of its own and the window stays awake.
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
    virtual void forget_stored() = 0;  ///< without a question; the user can enter the value again
    virtual void set_edit_mode() = 0;
    virtual void save() = 0;

    bool is_editing() const;
    void show_fields(bool editing);            ///< the inputs or the masked values, each with its buttons
    void say_unreadable(const QString& noun);  ///< the settings may come from another computer
    bool conclude(const QString& success,
                  std::chrono::milliseconds time);  ///< says so, unless the file could not be written

    QPushButton* const delete_btn_;
    QPushButton* const edit_btn_;
    QPushButton* const save_btn_;
    StatusLine* const status_;

private:
    QGridLayout* fields_layout_;
    QList<SecretField*> fields_;
};
