#pragma once

#include <QList>
#include <QString>

/// Language models that lie on the user's disk.
namespace LocalModelDiskScanner {

struct Model
{
    enum class Kind { GGUF, MLX, HuggingFace, Ollama, Other };

    QString id;
    QString displayName;
    QString serverId; ///< the name by which a local server is asked for the model
    Kind kind = Kind::Other;
    QString path;
    qint64 sizeBytes = 0;
    QString source; ///< where it was found

    QString sizeLabel() const;
    QString chipLabel() const;

    bool operator==(const Model &) const = default;
};

enum class NonChat { Excluded, Included };

/// The largest first. Not for the main thread.
QList<Model> scan(const QString &home, NonChat nonChat = NonChat::Excluded);

} // namespace LocalModelDiskScanner
