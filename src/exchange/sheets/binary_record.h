#pragma once

#include <QByteArrayView>
#include <QString>

/// Reader for little-endian values in a binary record. Throws a TaskFailure when reading past the record's end.
class BinaryRecord {
public:
    explicit BinaryRecord(QByteArrayView bytes) : bytes_(bytes) {}

    quint8 u8() { return number<quint8>(); }
    quint16 u16() { return number<quint16>(); }
    quint32 u32() { return number<quint32>(); }
    double real() { return number<double>(); }
    double rk_number();  ///< reads Excel's compressed four-byte format for numbers with few digits
    QString latin(qsizetype characters);
    QString utf16(qsizetype units);
    QByteArrayView take(qsizetype count);

    qsizetype size() const { return bytes_.size(); }

private:
    template <typename Number>
    Number number();

    QByteArrayView bytes_;
};
