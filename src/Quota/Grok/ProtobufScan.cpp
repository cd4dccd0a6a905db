/*
 * Walks protobuf bytes without a schema and gathers varints and 32-bit floats, each with the field
 * numbers that lead to it. `readMessage` drives `readField` across the bytes, and `readField`
 * calls back into it for a field with a length, so nested messages fill the same lists. Where no
 * field can be read, the walk moves on by one byte and tries again.
 */
#include "Quota/Grok/ProtobufScan.h"

#include <QtEndian>

#include <optional>

namespace {

enum WireType { Varint = 0, Fixed64 = 1, WithLength = 2, Fixed32 = 5 };
constexpr qsizetype longestPath = 5;

// Moves `bytes` past the number on success and leaves it alone otherwise.
std::optional<quint64> takeVarint(QByteArrayView &bytes)
{
    quint64 value = 0;
    for (int index = 0; index < 10 && index < bytes.size(); ++index) {
        const auto byte = quint8(bytes[index]);
        // Seven bits a byte, lowest first: AC 02 gives 0x2C + (2 << 7) = 300.
        value |= quint64(byte & 0x7F) << (7 * index);
        if (byte < 0x80) {
            bytes = bytes.sliced(index + 1);
            return value;
        }
    }
    return std::nullopt;
}

struct Scanner
{
    ProtobufScan &scan;
    qsizetype order = 0;

    void readMessage(QByteArrayView bytes, const ProtobufScan::Path &path)
    {
        while (!bytes.isEmpty())
            bytes = readField(bytes, path).value_or(bytes.sliced(1));
    }

    /// What follows the field; none if no field begins here.
    std::optional<QByteArrayView> readField(QByteArrayView bytes, ProtobufScan::Path path)
    {
        const quint64 key = takeVarint(bytes).value_or(0);
        // Zero stands for an unreadable key as well as for a key of zero.
        if (key == 0)
            return std::nullopt;
        path << (key >> 3);
        switch (key & 7) {
        case Varint:
            if (const auto value = takeVarint(bytes)) {
                scan.varintFields.append({path, *value});
                return bytes;
            }
            return std::nullopt;
        case Fixed64: return bytes.sliced(std::min<qsizetype>(8, bytes.size()));
        case WithLength:
            if (const auto length = takeVarint(bytes); length && *length <= quint64(bytes.size())) {
                // Bounds the recursion: no path grows beyond five numbers.
                if (path.size() < longestPath)
                    readMessage(bytes.first(qsizetype(*length)), path);
                return bytes.sliced(qsizetype(*length));
            }
            return std::nullopt;
        case Fixed32:
            if (bytes.size() < 4)
                return QByteArrayView();
            scan.fixed32Fields.append({path, qFromLittleEndian<float>(bytes.data()), order++});
            return bytes.sliced(4);
        default: return std::nullopt;
        }
    }
};

} // namespace

ProtobufScan ProtobufScan::of(const QList<QByteArrayView> &messages)
{
    ProtobufScan scan;
    // A new Scanner for each message starts `order` at 0 again.
    for (const QByteArrayView message : messages)
        Scanner{scan}.readMessage(message, {});
    return scan;
}

bool ProtobufScan::looksLikeMessage(QByteArrayView bytes)
{
    const int key = bytes.isEmpty() ? 0 : quint8(bytes.front());
    return key > 7 && ((key & 7) <= WithLength || (key & 7) == Fixed32);
}
