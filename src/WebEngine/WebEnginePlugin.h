#pragma once

#include <QUrl>
#include <QtPlugin>

#include <functional>
#include <optional>

/// What the plugin does, which is the only code that names the web engine's types. It is a library of its own, loaded
/// when it is needed, since the engine would slow each launch.
class WebEnginePlugin
{
public:
    struct File
    {
        QString path;
        QByteArray mimeType;
    };
    using Files = std::function<std::optional<File>(const QUrl &)>;

    virtual ~WebEnginePlugin() = default;

    /// Call it once, before the first profile.
    virtual void start(const QByteArray &ownScheme) = 0;
    /// A profile that keeps nothing. With `files` its pages get these under `ownScheme`, and reach nothing else.
    virtual std::unique_ptr<QObject> makeProfile(Files files) = 0;
};

Q_DECLARE_INTERFACE(WebEnginePlugin, "com.corvanel.brillhaven.WebEnginePlugin")
