#pragma once

#include <QHash>
#include <QHostAddress>
#include <QTcpServer>

#include <atomic>
#include <memory>

/// The only way to the web for pages that nobody sees. They must not reach this machine's servers, nor those beside it,
/// which trust whoever comes from here. A public name may lead to one of them, so the address is judged by whoever connects.
class PublicWebRelay : public QObject
{
    Q_OBJECT

public:
    /// The web engine goes through it as long as somebody holds it. None if there is no free port.
    static std::shared_ptr<PublicWebRelay> hold();
    ~PublicWebRelay() override;

    static bool isInUse() { return s_isInUse; }

    static bool isPublic(const QHostAddress &address);
    /// Names whose address is known without asking. A test may add its own.
    static QHash<QString, QHostAddress> &knownNames();

    quint16 port() const { return m_server.serverPort(); }

private:
    PublicWebRelay();

    static inline std::atomic<bool> s_isInUse = false;
    QTcpServer m_server;
};
