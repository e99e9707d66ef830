#pragma once

#include <QByteArray>
#include <QSize>
#include <QtEndian>

/// Returns the beginning of a PNG file with these dimensions, up to the pixel data.
inline QByteArray picture_header(QSize size, bool is_interlaced = false) {
    const auto number = [](quint32 value) {
        const quint32 bytes = qToBigEndian(value);
        return QByteArray(reinterpret_cast<const char*>(&bytes), sizeof(bytes));
    };
    const auto checksum = [](const QByteArray& bytes) {
        quint32 crc = ~0U;
        for (const char byte : bytes) {
            crc ^= static_cast<uchar>(byte);
            for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320U : 0);
        }
        return ~crc;
    };
    const QByteArray header = "IHDR" + number(static_cast<quint32>(size.width())) +
                              number(static_cast<quint32>(size.height())) + QByteArray::fromHex("08060000") +
                              (is_interlaced ? '\1' : '\0');
    return "\x89PNG\r\n\x1A\n" + number(13) + header + number(checksum(header)) + number(1000) + "IDAT";
}
