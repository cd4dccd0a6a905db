#pragma once

#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QHash>
#include <QNetworkProxy>
#include <QObject>
#include <QUrl>

#include <chrono>
#include <optional>

class EncryptedProxy;

/// The proxies that the environment names, else those of the desktop's settings, which may take long to find: some
/// settings name a script on a server. There is one such object, shared by `Platform`; main thread only.
class Proxies : public QObject
{
    Q_OBJECT

public:
    /// The proxy on the way to `server`; none if that is not known yet. `found` then tells when to ask again.
    std::optional<QNetworkProxy> proxyFor(const QUrl &server);

    /// The proxy's name as the user has written it.
    QString nameOf(const QNetworkProxy &proxy) const;

    static bool isThisComputer(const QUrl &server); ///< such a server needs no proxy

    /// The program that writes the proxies for the address it is given. The search can't be stopped: in a thread of
    /// this program it would hold up the program's end.
    QString finder = QStringLiteral("/usr/bin/proxy");

Q_SIGNALS:
    void found();

private:
    struct Answer
    {
        std::optional<QNetworkProxy> proxy; ///< none while the search goes on
        std::chrono::milliseconds end{};
    };
    const EncryptedProxy &wayTo(const QUrl &proxy);
    QNetworkProxy firstUsable(const QByteArray &found);
    std::optional<QNetworkProxy> proxyOfEnvironment(const QUrl &server);
    QCoro::Task<> find(QString server);

    QHash<QString, Answer> m_answers;
    StopScope m_life;
};
