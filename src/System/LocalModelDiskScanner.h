#pragma once

#include <QList>
#include <QString>

/// Language models that lie on the user's disk. It can't be searched yet, so none is known.
namespace LocalModelDiskScanner {

struct Model
{
    QString displayName;
    QString serverId; ///< what a local server is given as its model

    bool operator==(const Model &) const = default;
};

/// Not for the main thread.
inline QList<Model> scanForChatModels()
{
    return {};
}

} // namespace LocalModelDiskScanner
