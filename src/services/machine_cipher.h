#pragma once

#include "foundation/machine_names.h"

#include <QByteArray>
#include <QString>

/// Cipher whose key is derived from the computer's host name, processor architecture and operating system, and from a
/// random salt in the encrypted text. A computer with another name can't decrypt the text, nor can this one after it
/// was renamed, but an attacker who knows the names can.
class MachineCipher {
public:
    /// Values that make each encryption of the same text different.
    struct EncryptionInputs {
        QByteArray salt;
        QByteArray iv;
        qint64 timestamp = 0;  ///< seconds since 1970

        static EncryptionInputs generate();
    };

    explicit MachineCipher(const MachineNames& machine);

    QString encrypt(const QString& text, const EncryptionInputs& inputs = EncryptionInputs::generate()) const;
    QString decrypt(const QString& stored) const;

    /// Returns whether `stored` may be the output of encrypt() on any computer, even if damaged. True for long texts.
    static bool is_encrypted(const QString& stored);

private:
    QByteArray generate_key(const QByteArray& salt) const;

    QByteArray passphrase_;
};
