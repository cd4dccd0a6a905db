#include "Platform/Network/Proxies.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"

#include <QHostAddress>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr auto validity = 1min; // whoever takes a laptop elsewhere gets other proxies

static QNetworkProxy firstUsable(const QByteArray &found)
{
    const QList<QByteArray> addresses = found.simplified().split(' ');
    for (const QByteArray &address : addresses) {
        const QUrl url = QUrl::fromEncoded(address);
        const QString scheme = url.scheme();
        if (scheme == "direct"_L1)
            break;
        const bool isSocks = scheme == "socks"_L1 || scheme == "socks5"_L1 || scheme == "socks5h"_L1;
        if (isSocks || scheme == "http"_L1)
            return {isSocks ? QNetworkProxy::Socks5Proxy : QNetworkProxy::HttpProxy, url.host(),
                    quint16(url.port(isSocks ? 1080 : 80)), url.userName(QUrl::FullyDecoded),
                    url.password(QUrl::FullyDecoded)};
    }
    return QNetworkProxy::NoProxy;
}

bool Proxies::isThisComputer(const QUrl &server)
{
    QString host = server.host();
    if (host.endsWith(u'.'))
        host.chop(1);
    const QHostAddress address(host);
    // Servers that listen everywhere tell their address so, and it leads here.
    const bool isAnywhere = address == QHostAddress(QHostAddress::AnyIPv4) || address == QHostAddress::AnyIPv6;
    return host == "localhost"_L1 || host.endsWith(".localhost"_L1) || address.isLoopback() || isAnywhere;
}

std::optional<QNetworkProxy> Proxies::proxyFor(const QUrl &server)
{
    // Other users can see what programs are given, and the rest of an address may hold secrets.
    const QString origin = server.scheme() + "://"_L1 + server.adjusted(QUrl::RemoveUserInfo).authority() + u'/';
    const auto answer = m_answers.constFind(origin);
    if (answer != m_answers.constEnd() && (!answer->proxy || Platform::current().clock->elapsed() < answer->end))
        return answer->proxy;
    m_answers[origin] = {};
    find(origin);
    return m_answers[origin].proxy; // a search that fails may be over already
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
