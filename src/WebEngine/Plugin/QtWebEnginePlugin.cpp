#include "WebEngine/WebEnginePlugin.h"

#include <QFile>
#include <QHostAddress>
#include <QQuickWebEngineProfile>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>

#include <algorithm>
#include <array>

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

/// A page from the web must not reach this machine's servers, nor those beside it, which trust whoever comes from here.
class WebOnly : public QWebEngineUrlRequestInterceptor
{
public:
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;

    void interceptRequest(QWebEngineUrlRequestInfo &request) override
    {
        const QUrl url = request.requestUrl();
        const bool hasServer = QStringList{u"http"_s, u"https"_s, u"ws"_s, u"wss"_s}.contains(url.scheme());
        const bool isOwnData = QStringList{u"data"_s, u"blob"_s, u"about"_s}.contains(url.scheme());
        request.block(hasServer ? !isPublic(url.host()) : !isOwnData);
    }

private:
    static bool isPublic(QString host)
    {
        while (host.endsWith(u'.'))
            host.chop(1);
        const QHostAddress named(host);
        if (named.isNull()) {
            static const QStringList privateDomains{u"localhost"_s, u"localdomain"_s, u"local"_s, u"lan"_s, u"home"_s,
                                                    u"internal"_s,  u"intranet"_s,    u"corp"_s,  u"arpa"_s};
            return host.contains(u'.') && !privateDomains.contains(host.section(u'.', -1).toLower());
        }
        bool isIPv4 = false;
        const quint32 number = named.toIPv4Address(&isIPv4); // also one that is written as IPv6
        const QHostAddress address = isIPv4 ? QHostAddress(number) : named;
        const bool isPrivate = std::ranges::any_of(
            std::array{"10.0.0.0/8", "172.16.0.0/12", "192.168.0.0/16", "100.64.0.0/10", "fc00::/7"},
            [&address](const char *network) {
                return address.isInSubnet(QHostAddress::parseSubnet(QString::fromLatin1(network)));
            });
        return address.isGlobal() && !isPrivate;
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
            profile->setUrlRequestInterceptor(new WebOnly(profile.get()));
        }
        return profile;
    }

private:
    QByteArray m_scheme;
};

#include "QtWebEnginePlugin.moc"
