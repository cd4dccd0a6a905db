#pragma once

#include <QBasicTimer>
#include <QObject>
#include <QSocketNotifier>

#include <chrono>

/// A caller that gets one answer. The connection deletes itself after that, or if the caller leaves or takes too long
/// before its request is whole. Not a `QTcpSocket`, which closes as soon as the caller has ended its sending side.
class LoopbackConnection : public QObject
{
    Q_OBJECT

public:
    LoopbackConnection(int socket, std::chrono::milliseconds timeToAsk, QObject *parent);
    ~LoopbackConnection() override;

    /// The request is whole, and its answer comes later: nothing more is `received`, and the connection stays until
    /// then.
    void holdForAnswer();
    bool isHeld() const { return m_stage == Stage::Held; }
    /// Nothing more is `received` after this.
    void answerAndClose(const QByteArray &answer);

    Q_SIGNAL void received(const QByteArray &bytes);
    Q_SIGNAL void failed(const QString &error);

private:
    enum class Stage { Asking, Held, Answered };

    void read();
    void write();
    void end();
    void timerEvent(QTimerEvent *) override;

    int m_socket;
    QSocketNotifier m_readable;
    QSocketNotifier m_writable;
    QByteArray m_unsent;
    Stage m_stage = Stage::Asking;
    QBasicTimer m_deadline;
};
