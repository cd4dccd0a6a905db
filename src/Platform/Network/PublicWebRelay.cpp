#include "Platform/Network/PublicWebRelay.h"

#include "Platform/Network/SocketPipe.h"
#include "Platform/StableSort.h"

#include <QHostInfo>
#include <QNetworkInterface>
#include <QNetworkProxy>
#include <QTcpSocket>
#include <QtEndian>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {

/// The engine asks for the program's proxy without saying where it wants to go; our own sockets name their server.
class EnginesProxy : public QNetworkProxyFactory
{
public:
    explicit EnginesProxy(quint16 port) : m_relay(QNetworkProxy::Socks5Proxy, u"127.0.0.1"_s, port) {}

private:
    QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery &query) override
    {
        // Queries of other types, such as those for a URL, go without a proxy too.
        const bool isEngine = query.queryType() == QNetworkProxyQuery::TcpSocket && query.peerHostName().isEmpty();
        return {isEngine ? m_relay : QNetworkProxy(QNetworkProxy::NoProxy)};
    }

    const QNetworkProxy m_relay;
};

/// One connection by the rules of SOCKS 5.
class Passage : public QObject
{
public:
    // The page's socket owns the passage, so its disconnection ends the connection to the server
    // as well.
    explicit Passage(QTcpSocket *page) : QObject(page), m_page(*page)
    {
        m_server.setProxy(QNetworkProxy::NoProxy);
        connect(page, &QTcpSocket::disconnected, page, &QObject::deleteLater);
        connect(page, &QTcpSocket::readyRead, this, &Passage::listen);
        connect(&m_server, &QTcpSocket::connected, this, [this] {
            // The answer has to be written before the join, or the server's first bytes could
            // precede it.
            answer(Answer::Connected);
            SocketPipe::join(m_page, m_server);
        });
        const auto goOn = [this] {
            // An error after the connection is made must not start another attempt in the middle
            // of the page's data.
            if (!m_isConnected)
                tryNextAddress();
        };
        connect(&m_server, &QTcpSocket::errorOccurred, this, goOn, Qt::QueuedConnection); // it is still closing
        // Bytes that came before `readyRead` was connected give no signal of their own.
        listen();
    }

private:
    // The values are the reply codes of SOCKS 5, and `answer` sends them as they are.
    enum class Answer : char { Connected = 0, NotAllowed = 2, Unreachable = 4, NotUnderstood = 7 };

    void listen();
    void goTo(const QByteArray &place, char kind);
    void tryNextAddress();
    void answer(Answer outcome);

    QTcpSocket &m_page;
    QTcpSocket m_server;
    QList<QHostAddress> m_addresses;
    quint16 m_port = 0;
    bool m_isGreeted = false;
    bool m_isAsked = false;
    bool m_isConnected = false;
};

void Passage::listen()
{
    // The longest request has a name of 255 bytes: 4 for the head, 1 for the length, 255, and 2
    // for the port.
    constexpr qint64 longestRequest = 262;
    // Only a look: an incomplete message stays in the socket until more arrives. After the
    // request, the bytes belong to the server and aren't touched here.
    const QByteArray said = m_isAsked ? QByteArray() : m_page.peek(longestRequest);
    const auto numberAt = [&said](qsizetype index) { return qsizetype(uchar(said[index])); };
    if (!m_isGreeted) {
        if (said.size() < 2 || said.size() < 2 + numberAt(1))
            return;
        m_page.read(2 + numberAt(1));
        m_page.write(QByteArray("\5\0", 2)); // no login
        m_isGreeted = true;
        // The request may already be in the buffer, and then no further signal would come for it.
        return listen();
    }
    constexpr qsizetype headSize = 4, portSize = 2;
    if (said.size() <= headSize)
        return;
    const char kind = said[3];
    // A name has its length in front: "example.org" takes 1 + 11 = 12 bytes, and the whole request
    // 4 + 12 + 2 = 18.
    const qsizetype size = kind == 1 ? 4 : kind == 4 ? 16 : 1 + numberAt(headSize);
    if (said.size() < headSize + size + portSize)
        return;
    m_isAsked = true;
    m_page.read(headSize + size + portSize);
    // `said` is a copy, so it still holds the request after the read. The bytes 01 BB give port
    // 443.
    m_port = qFromBigEndian<quint16>(said.constData() + headSize + size);
    constexpr char connectIt = 1;
    if (said[1] == connectIt)
        goTo(said.sliced(headSize, size), kind);
    else
        answer(Answer::NotUnderstood);
}

void Passage::goTo(const QByteArray &place, char kind)
{
    constexpr char byName = 3, byIPv4 = 1;
    if (kind != byName) {
        m_addresses << (kind == byIPv4 ? QHostAddress(qFromBigEndian<quint32>(place.constData()))
                                       : QHostAddress(reinterpret_cast<const quint8 *>(place.constData())));
        return tryNextAddress();
    }
    const QString name = QString::fromUtf8(place.sliced(1));
    if (const auto known = PublicWebRelay::knownNames().constFind(name); known != PublicWebRelay::knownNames().cend()) {
        m_addresses << *known;
        return tryNextAddress();
    }
    // The passage is the context, so no result arrives once it is gone. A failed lookup gives no
    // addresses, which is answered with `Unreachable`.
    QHostInfo::lookupHost(name, this, [this](const QHostInfo &found) {
        m_addresses = found.addresses();
        // Where IPv6 leads nowhere, it would take half a minute to find out.
        stableSort(m_addresses,
                   [](const QHostAddress &each) { return each.protocol() != QAbstractSocket::IPv4Protocol; });
        tryNextAddress();
    });
}

void Passage::tryNextAddress()
{
    // With one private and one public address, the first call drops the private one and tries the
    // other. If that fails, the next call finds nothing to drop and answers `Unreachable`;
    // `NotAllowed` means that none was left to try.
    const bool wereAny = m_addresses.removeIf(std::not_fn(PublicWebRelay::isPublic)) > 0;
    if (m_addresses.isEmpty())
        return answer(wereAny ? Answer::NotAllowed : Answer::Unreachable);
    m_server.abort();
    // Connects to the very address that was judged; a name would be looked up again and might lead
    // elsewhere.
    m_server.connectToHost(m_addresses.takeFirst(), m_port);
}

void Passage::answer(Answer outcome)
{
    m_isConnected = outcome == Answer::Connected;
    // Ten bytes: version, outcome, a zero, the kind IPv4, and an address and port of zeros. The
    // sizes are given because a zero would otherwise end the string.
    m_page.write(QByteArray("\5", 1) + char(outcome) + QByteArray("\0\1\0\0\0\0\0\0", 8));
    if (!m_isConnected)
        m_page.disconnectFromHost();
}

/// One that is written as IPv6, or that a network without IPv4 reaches so, is judged by what it stands for.
QHostAddress meantBy(const QHostAddress &address)
{
    bool isIPv4 = false;
    const quint32 number = address.toIPv4Address(&isIPv4);
    if (isIPv4)
        return QHostAddress(number);
    const Q_IPV6ADDR bytes = address.toIPv6Address();
    return address.isInSubnet(QHostAddress(u"64:ff9b::"_s), 96) ? QHostAddress(qFromBigEndian<quint32>(bytes.c + 12))
                                                                : address;
}

} // namespace

bool PublicWebRelay::isPublic(const QHostAddress &address)
{
    const QHostAddress meant = meantBy(address);
    const auto isIn = [&meant](const char *network) {
        return meant.isInSubnet(QHostAddress::parseSubnet(QString::fromLatin1(network)));
    };
    const bool isReserved = meant.protocol() == QAbstractSocket::IPv4Protocol
        ? std::ranges::any_of(std::array{"0.0.0.0/8", "10.0.0.0/8", "100.64.0.0/10", "127.0.0.0/8", "169.254.0.0/16",
                                         "172.16.0.0/12", "192.0.0.0/24", "192.168.0.0/16", "198.18.0.0/15",
                                         "224.0.0.0/3"},
                              isIn)
        : !isIn("2000::/3") || isIn("2002::/16") || isIn("2001::/32");
    if (isReserved)
        return false;
    // With IPv6, and on rented servers, the machines of a network have public addresses too.
    for (const QNetworkInterface &line : QNetworkInterface::allInterfaces()) {
        for (const QNetworkAddressEntry &own : line.addressEntries()) {
            if (meant == own.ip() || (own.prefixLength() > 0 && meant.isInSubnet(own.ip(), own.prefixLength())))
                return false;
        }
    }
    return true;
}

QHash<QString, QHostAddress> &PublicWebRelay::knownNames()
{
    static QHash<QString, QHostAddress> names;
    return names;
}

std::shared_ptr<PublicWebRelay> PublicWebRelay::hold()
{
    // Weak, so that the relay ends with its last holder.
    static std::weak_ptr<PublicWebRelay> current;
    auto relay = current.lock();
    if (!relay) {
        relay.reset(new PublicWebRelay);
        current = relay;
    }
    // If listening failed, the relay ends on return, and the next call tries afresh.
    return relay->m_server.isListening() ? relay : nullptr;
}

PublicWebRelay::PublicWebRelay()
{
    m_server.setProxy(QNetworkProxy::NoProxy);
    connect(&m_server, &QTcpServer::newConnection, this, [this] {
        // One signal may stand for several waiting connections. The sockets are children of
        // `m_server` and end with it.
        while (QTcpSocket *page = m_server.nextPendingConnection())
            new Passage(page);
    });
    if (!m_server.listen(QHostAddress::LocalHost))
        return;
    s_isInUse = true;
    // Only after `listen`, which settles the port. Qt takes ownership of the factory.
    QNetworkProxyFactory::setApplicationProxyFactory(new EnginesProxy(port()));
}

PublicWebRelay::~PublicWebRelay()
{
    // Also removes the factory, whose port closes with `m_server`.
    QNetworkProxy::setApplicationProxy(QNetworkProxy::NoProxy);
    s_isInUse = false;
}

#include "moc_PublicWebRelay.cpp"
