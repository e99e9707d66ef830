/*
 * Decodes values from the front of a byte view. Each read goes through take(), which checks the
 * length and then shortens the view, so calls must follow the order of the fields.
 */
#include "exchange/sheets/binary_record.h"

#include "foundation/task_result.h"

#include <QtEndian>

#include <bit>

using namespace Qt::StringLiterals;

QByteArrayView BinaryRecord::take(qsizetype count) {
    if (count < 0 || count > bytes_.size())
        throw TaskFailure(TaskError::Content, u"The file is damaged or incomplete."_s);
    const QByteArrayView taken = bytes_.first(count);
    bytes_ = bytes_.sliced(count);
    return taken;
}

template <typename Number>
Number BinaryRecord::number() {
    return qFromLittleEndian<Number>(take(sizeof(Number)).data());
}
template quint8 BinaryRecord::number();
template quint16 BinaryRecord::number();
template quint32 BinaryRecord::number();
template double BinaryRecord::number();

double BinaryRecord::rk_number() {
    const quint32 value = u32();
    // Bit 1 selects a signed 30-bit integer instead of the upper bits of a double, and bit 0
    // divides by 100: 4939 is 1234 * 4 + 3 and gives 12.34.
    const double result = value & 2 ? double(qint32(value) >> 2) : std::bit_cast<double>(quint64(value & ~3U) << 32);
    return value & 1 ? result / 100 : result;
}

QString BinaryRecord::latin(qsizetype characters) { return QString::fromLatin1(take(characters)); }

QString BinaryRecord::utf16(qsizetype units) {
    // Throws before a damaged length can allocate a huge string.
    if (units > bytes_.size()) take(units);
    QString text(units, Qt::Uninitialized);
    qFromLittleEndian<char16_t>(take(2 * units).data(), units, text.data());
    return text;
}
