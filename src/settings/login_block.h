#pragma once

#include "services/stored_login.h"
#include "settings/secret_block.h"

/// Settings block with the marketplace login that the automation uses.
class LoginBlock : public SecretBlock {
    Q_OBJECT

public:
    explicit LoginBlock(QSettings& settings);

protected:
    void show_stored() override;
    void forget_stored() override;
    void set_edit_mode() override;
    void save() override;

private:
    void add_security_line();
    void set_view_mode(const QString& email);
    void edit(const StoredLogin::Login& login);

    StoredLogin stored_;
    SecretField* email_;
    SecretField* password_;
};
