#include "WebEngine/WebEnginePlugin.h"

#include <QFile>
#include <QQuickWebEngineProfile>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>

using namespace Qt::StringLiterals;

namespace {

class FileServer : public QWebEngineUrlSchemeHandler
{
public:
    FileServer(WebEnginePlugin::Files files, QObject *parent)
        : QWebEngineUrlSchemeHandler(parent), m_files(std::move(files))
    {
    }

    void requestStarted(QWebEngineUrlRequestJob *job) override
    {
        const auto found = m_files(job->requestUrl());
        auto *file = found ? new QFile(found->path, job) : nullptr;
        if (file && file->open(QFile::ReadOnly))
            job->reply(found->mimeType.split(';').first(), file); // the engine reads it on a thread of its own
        else
            job->fail(QWebEngineUrlRequestJob::UrlNotFound);
    }

private:
    WebEnginePlugin::Files m_files;
};

class Fence : public QWebEngineUrlRequestInterceptor
{
public:
    Fence(const QByteArray &scheme, QObject *parent)
        : QWebEngineUrlRequestInterceptor(parent), m_allowed{QString::fromLatin1(scheme), u"blob"_s, u"data"_s}
    {
    }

    void interceptRequest(QWebEngineUrlRequestInfo &request) override
    {
        request.block(!m_allowed.contains(request.requestUrl().scheme()));
    }

private:
    QStringList m_allowed;
};

} // namespace

class QtWebEnginePlugin : public QObject, public WebEnginePlugin
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "com.corvanel.brillhaven.WebEnginePlugin")
    Q_INTERFACES(WebEnginePlugin)

public:
    void start(const QByteArray &ownScheme) override
    {
        m_scheme = ownScheme;
        QWebEngineUrlScheme scheme(ownScheme);
        scheme.setSyntax(QWebEngineUrlScheme::Syntax::Host);
        scheme.setFlags(QWebEngineUrlScheme::SecureScheme);
        QWebEngineUrlScheme::registerScheme(scheme);
    }

    std::unique_ptr<QObject> makeProfile(Files files) override
    {
        auto profile = std::make_unique<QQuickWebEngineProfile>();
        profile->setOffTheRecord(true);
        if (files) {
            profile->setHttpCacheType(QQuickWebEngineProfile::NoCache);
            profile->installUrlSchemeHandler(m_scheme, new FileServer(std::move(files), profile.get()));
            profile->setUrlRequestInterceptor(new Fence(m_scheme, profile.get()));
        }
        return profile;
    }

private:
    QByteArray m_scheme;
};

#include "QtWebEnginePlugin.moc"
