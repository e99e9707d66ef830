#pragma once

#include <QByteArrayView>
#include <QString>

/// Takes little-endian values off the front of a binary record. One that is too short throws a TaskFailure.
class BinaryRecord {
public:
    explicit BinaryRecord(QByteArrayView bytes) : bytes_(bytes) {}

    quint8 u8() { return number<quint8>(); }
    quint16 u16() { return number<quint16>(); }
    quint32 u32() { return number<quint32>(); }
    double real() { return number<double>(); }
    double short_real();  ///< a number that needs few digits, in four bytes
    QString latin(qsizetype characters);
    QString utf16(qsizetype units);
    QByteArrayView take(qsizetype count);

    qsizetype size() const { return bytes_.size(); }

private:
    template <typename Number>
    Number number();

    QByteArrayView bytes_;
};
