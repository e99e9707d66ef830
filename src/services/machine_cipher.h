#pragma once

#include "foundation/machine_names.h"

#include <QByteArray>
#include <QString>

/// Encrypts texts so that only the computer that wrote them reads them back. The key is never stored: it comes from
/// the computer's names and from a random salt inside the stored text.
class MachineCipher {
public:
    /// What makes two stored texts of one credential differ.
    struct Freshness {
        QByteArray salt;
        QByteArray vector;
        qint64 seconds = 0;

        static Freshness draw();
    };

    explicit MachineCipher(const MachineNames& machine);

    QString encrypt(const QString& text, const Freshness& freshness = Freshness::draw()) const;
    QString decrypt(const QString& stored) const;

    /// Whether encrypt() may have written the text, here or on another computer, however damaged it is since.
    static bool is_encrypted(const QString& stored);

private:
    QByteArray generate_key(const QByteArray& salt) const;

    QByteArray passphrase_;
};
