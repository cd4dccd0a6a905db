#include "Platform/Network/Proxies.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Log.h"
#include "Platform/Network/EncryptedProxy.h"
#include "Platform/Platform.h"

#include <QHostAddress>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr auto validity = 1min; // a laptop that is taken elsewhere gets other proxies

QNetworkProxy Proxies::firstUsable(const QByteArray &found)
{
    const QList<QByteArray> addresses = found.simplified().split(' ');
    for (const QByteArray &address : addresses) {
        const QUrl url = QUrl::fromEncoded(address.contains("://") ? address : "http://" + address);
        const QString scheme = url.scheme();
        if (scheme == "direct"_L1)
            break;
        const bool isSocks = scheme == "socks"_L1 || scheme == "socks5"_L1 || scheme == "socks5h"_L1;
        if (!isSocks && scheme != "http"_L1 && scheme != "https"_L1)
            continue;
        QNetworkProxy proxy(isSocks ? QNetworkProxy::Socks5Proxy : QNetworkProxy::HttpProxy, url.host(),
                            quint16(url.port(isSocks ? 1080 : 80)), url.userName(QUrl::FullyDecoded),
                            url.password(QUrl::FullyDecoded));
        if (scheme == "https"_L1) {
            const EncryptedProxy &way = wayTo(url);
            proxy.setHostName(way.serverAddress().toString());
            proxy.setPort(way.serverPort());
        }
        return proxy;
    }
    return QNetworkProxy::NoProxy;
}

const EncryptedProxy &Proxies::wayTo(const QUrl &proxy)
{
    const QString name = proxy.authority().section(u'@', -1);
    if (const auto *way = findChild<EncryptedProxy *>(name))
        return *way;
    auto *way = new EncryptedProxy(proxy, this);
    way->setObjectName(name);
    return *way;
}

QString Proxies::nameOf(const QNetworkProxy &proxy) const
{
    for (const EncryptedProxy *way : findChildren<EncryptedProxy *>()) {
        if (way->serverPort() == proxy.port() && way->serverAddress().toString() == proxy.hostName())
            return way->objectName();
    }
    return u"%1:%2"_s.arg(proxy.hostName()).arg(proxy.port());
}

static QByteArray variable(const char *name)
{
    const QByteArray value = qgetenv(name).trimmed();
    return value.isEmpty() ? qgetenv(QByteArray(name).toUpper()).trimmed() : value;
}

/// By the variable `no_proxy`, a list of networks and of names, which also stand for all names that end in them.
static bool isExcepted(const QUrl &server)
{
    const QString host = server.host();
    const QByteArray exceptions = variable("no_proxy").replace(',', ' ').simplified();
    return std::ranges::any_of(QString::fromUtf8(exceptions).split(u' '), [&host](QString each) {
        if (each == u'*' || QHostAddress(host).isInSubnet(QHostAddress::parseSubnet(each)))
            return true;
        each.remove(0, each.startsWith("*."_L1) ? 2 : each.startsWith(u'.') ? 1 : 0);
        return !each.isEmpty() && (u'.' + host).endsWith(u'.' + each, Qt::CaseInsensitive);
    });
}

/// By the variables that command line tools use too. The program that finds the desktop's proxies understands only some
/// ways to write them.
std::optional<QNetworkProxy> Proxies::proxyOfEnvironment(const QUrl &server)
{
    QByteArray address = server.scheme() == "https"_L1 ? variable("https_proxy") : variable("http_proxy");
    for (const char *other : {"all_proxy", "http_proxy"}) {
        if (address.isEmpty())
            address = variable(other);
    }
    if (address.isEmpty())
        return std::nullopt;
    return isExcepted(server) ? QNetworkProxy(QNetworkProxy::NoProxy) : firstUsable(address);
}

bool Proxies::isThisComputer(const QUrl &server)
{
    QString host = server.host();
    if (host.endsWith(u'.'))
        host.chop(1);
    const QHostAddress address(host);
    // A server that listens at all addresses gives its own as "0.0.0.0" or "::", which leads to this computer.
    const bool isAnywhere = address == QHostAddress(QHostAddress::AnyIPv4) || address == QHostAddress::AnyIPv6;
    return host == "localhost"_L1 || host.endsWith(".localhost"_L1) || address.isLoopback() || isAnywhere;
}

std::optional<QNetworkProxy> Proxies::proxyFor(const QUrl &server)
{
    if (const auto proxy = proxyOfEnvironment(server))
        return proxy;
    // Other users can see the arguments of programs, and the rest of an address may hold secrets.
    const QString origin = server.scheme() + "://"_L1 + server.adjusted(QUrl::RemoveUserInfo).authority() + u'/';
    const auto answer = m_answers.constFind(origin);
    if (answer != m_answers.constEnd() && (!answer->proxy || Platform::current().clock->elapsed() < answer->end))
        return answer->proxy;
    m_answers[origin] = {};
    find(origin);
    return m_answers[origin].proxy; // already there if the search has failed at once
}

QCoro::Task<> Proxies::find(QString server)
{
    const std::stop_token life = m_life.token();
    const auto search = co_await ChildProcess::run({.program = finder, .arguments = {server}});
    if (life.stop_requested())
        co_return;
    if (!search)
        log(u"[Http] No proxy is used for %1: %2"_s.arg(server, search.error().sentence));
    m_answers[server] = {search ? firstUsable(search->output) : QNetworkProxy::NoProxy,
                         Platform::current().clock->elapsed() + validity};
    Q_EMIT found();
}

#include "moc_Proxies.cpp"
