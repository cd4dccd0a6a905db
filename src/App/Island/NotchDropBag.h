#pragma once

#include "Platform/Field.h"

#include <QDateTime>
#include <QUuid>

struct DroppedItem
{
    QUuid id = QUuid::createUuid();
    QString path;
    QString name;
    bool isDirectory = false;
    std::optional<QString> uti; ///< the media type: "image/png"
    std::optional<qint64> byteSize;

    bool operator==(const DroppedItem &) const = default;

    static DroppedItem ofPath(const QString &path, const QString &home);
};

/// The files that the user has dropped on the island, and a question about them.
struct NotchDropBag
{
    Q_GADGET
    Q_PROPERTY(bool isEmpty READ isEmpty CONSTANT)
    FIELD(QList<DroppedItem>, items)
    FIELD(QDateTime, droppedAt)
    FIELD(QString, note)

    bool operator==(const NotchDropBag &) const = default;

    bool isEmpty() const { return items.isEmpty(); }

    enum class Replace { No, Yes };
    /// Adds those of the paths that exist and are not in the bag yet.
    void merge(const QStringList &paths, Replace replace, const QString &home, const QDateTime &now);
};
