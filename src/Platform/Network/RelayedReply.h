#pragma once

#include <QNetworkReply>

#include <functional>
#include <memory>

/// Stands in on the main thread for a reply that lives on the network's thread.
///
/// Qt posts an event to a reply's thread for every chunk that a server sends, and works off all that wait in one go:
/// thousands, if the server is fast. Here they arrive as one.
class RelayedReply : public QNetworkReply
{
public:
    /// Runs on the network's thread. `network` lives as long as that thread, and owns what requests share.
    using Sender = std::function<QNetworkReply *(QObject &network)>;

    RelayedReply(const QUrl &url, Sender send);
    ~RelayedReply() override;

    /// What has arrived so far can still be read.
    void abort() override;

protected:
    qint64 readData(char *to, qint64 most) override;

private:
    struct Relay;

    void takeNews();
    void finish(NetworkError error);
    void letGo();

    std::shared_ptr<Relay> m_relay;
    QList<QByteArray> m_blocks;
    qsizetype m_readOfFirstBlock = 0;
};
