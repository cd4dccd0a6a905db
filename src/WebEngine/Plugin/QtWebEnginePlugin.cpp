#include "WebEngine/WebEnginePlugin.h"

#include <QFile>
#include <QFileInfo>
#include <QHostAddress>
#include <QQuickWebEngineProfile>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>

using namespace Qt::StringLiterals;

namespace {

/// Gives pages the files that `WebEnginePlugin::Files` names for their addresses.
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
        if (file && QFileInfo(*file).isFile() && file->open(QFile::ReadOnly))
            job->reply(found->mimeType.split(';').first(), file); // the engine reads it on a thread of its own
        else
            job->fail(QWebEngineUrlRequestJob::UrlNotFound);
    }

private:
    WebEnginePlugin::Files m_files;
};

/// Keeps pages that are made of such files from everything else.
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

/// A hidden page must not reach servers on this machine or in its network, which may trust requests from here. So only
/// encrypted servers with a public name are allowed: even if such a name leads to a local server, that has no
/// certificate for it.
class NamedServersOnly : public QWebEngineUrlRequestInterceptor
{
public:
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;

    void interceptRequest(QWebEngineUrlRequestInfo &request) override
    {
        const QUrl url = request.requestUrl();
        const bool hasServer = QStringList{u"https"_s, u"wss"_s}.contains(url.scheme());
        const bool isOwnData = QStringList{u"data"_s, u"blob"_s, u"about"_s}.contains(url.scheme());
        request.block(hasServer ? !isPublicName(url.host()) : !isOwnData);
    }

private:
    static bool isPublicName(QString host)
    {
        while (host.endsWith(u'.'))
            host.chop(1);
        return host.contains(u'.') && QHostAddress(host).isNull()
            && host.section(u'.', -1).compare("localhost"_L1, Qt::CaseInsensitive) != 0;
    }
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
        } else {
            profile->setUrlRequestInterceptor(new NamedServersOnly(profile.get()));
        }
        return profile;
    }

private:
    QByteArray m_scheme;
};

#include "QtWebEnginePlugin.moc"
