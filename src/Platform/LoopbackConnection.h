#pragma once

#include <QObject>
#include <QSocketNotifier>

/// A caller that gets one answer. It deletes itself when that is over, or when the caller leaves without one.
/// Not a `QTcpSocket`, which closes as soon as the caller has ended its sending side.
class LoopbackConnection : public QObject
{
    Q_OBJECT

public:
    LoopbackConnection(int socket, QObject *parent);
    ~LoopbackConnection() override;

    /// Nothing more is `received` after this.
    void answerAndClose(const QByteArray &answer);

    Q_SIGNAL void received(const QByteArray &bytes);
    Q_SIGNAL void failed(const QString &error);

private:
    void read();
    void write();
    void end();
    void timerEvent(QTimerEvent *) override;

    int m_socket;
    QSocketNotifier m_readable;
    QSocketNotifier m_writable;
    QByteArray m_unsent;
    bool m_isAnswered = false;
};
