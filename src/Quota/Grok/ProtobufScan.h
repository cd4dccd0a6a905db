#pragma once

#include <QByteArrayView>
#include <QList>

/// The numbers of a protobuf message whose layout is unknown, each with the field numbers that lead to it.
/// Whatever has a length is tried as a message, and what can't be read is skipped.
struct ProtobufScan
{
    using Path = QList<quint64>;
    struct VarintField
    {
        Path path;
        quint64 value;
    };
    struct Fixed32Field
    {
        Path path;
        float value;
        qsizetype order; ///< among those of its message
    };

    QList<VarintField> varintFields;
    QList<Fixed32Field> fixed32Fields;

    static ProtobufScan of(const QList<QByteArrayView> &messages);
    static bool looksLikeMessage(QByteArrayView bytes);
};
