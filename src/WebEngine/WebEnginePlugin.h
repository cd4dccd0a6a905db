#pragma once

#include <QUrl>
#include <QtPlugin>

#include <functional>
#include <optional>

/// The only code that names the web engine's types. It is a library of its own, since the engine would slow each launch.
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

    /// Once, before the first profile.
    virtual void start(const QByteArray &ownScheme) = 0;
    /// One that keeps nothing. With `files` its pages get those under our scheme, and reach nothing else.
    virtual std::unique_ptr<QObject> makeProfile(Files files) = 0;
};

Q_DECLARE_INTERFACE(WebEnginePlugin, "com.corvanel.brillhaven.WebEnginePlugin")
