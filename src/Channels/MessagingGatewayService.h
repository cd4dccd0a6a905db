#pragma once

#include "Channels/GatewayDoctorPolicy.h"
#include "Channels/GatewayLifecycle.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QUrl>

class TetheredProcess;
struct GatewayLaunch;

/// Starts and watches the child process that brings messages from Telegram. It hands them to the automation API.
class MessagingGatewayService : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isOnline, setIsOnline)
    PUBLISHED(QString, statusLine, setStatusLine, QStringLiteral("Gateway off"))
    PUBLISHED(QString, lastError, setLastError)
    PUBLISHED(bool, isBusy, setIsBusy) ///< a start is under way
    PUBLISHED(bool, telegramLive, setTelegramLive)
    PUBLISHED(QString, telegramProblem, setTelegramProblem) ///< why it isn't live, if that is known
    PUBLISHED(bool, imessageLive, setImessageLive)
    PUBLISHED(bool, automationOK, setAutomationOK)
    PUBLISHED(bool, hasDied, setHasDied) ///< by itself; it is not started again until the user does
    PUBLISHED(QString, telegramPendingPairUserId, setTelegramPendingPairUserId) ///< who has sent the pairing code

public:
    MessagingGatewayService();
    ~MessagingGatewayService() override;

    static MessagingGatewayService &shared();

    static bool wantsGateway();
    static int port();

    /// To be called once the automation API listens. Before, a stranger at its port would get the messages, and answer
    /// them.
    void allowMessages();
    /// At launch: starts and polls once the bot's token can be read, if a channel is on.
    void startIfNeeded();
    /// Ends when the child is healthy, or has been given up.
    QCoro::Task<> startGateway();
    /// Changes no published member.
    void stopGateway();
    /// Once the message that is being answered has its answer.
    QCoro::Task<> restartGateway();
    QCoro::Task<> applyChannelsChanged();

    QCoro::Task<> refreshStatus();
    void startPolling();
    void stopPolling() { m_pollTask.stop(); }

    // These three have stored their change when they return; the restart goes on.
    QCoro::Task<> issueTelegramPairingCode();
    QCoro::Task<> confirmTelegramPairing();
    QCoro::Task<> rejectTelegramPairing();

    [[nodiscard]] QCoro::Task<GatewayDoctorPolicy::Report> runDoctor();

private:
    using Phase = GatewayLifecycle::Phase;

    QCoro::Task<> launch();
    void block(const QString &status, const QString &error);
    void enter(Phase phase);
    void processDidExit(qint64 epoch, int status);
    static QCoro::Task<bool> isForeign(int port);
    static QCoro::Task<bool> probeURL(QUrl url, std::stop_token stop);
    QCoro::Task<> waitUntilGatewayHealthy(int pid);
    QCoro::Task<QJsonValue> status();
    QCoro::Task<> loadStatusDetails();
    QCoro::Task<> poll(std::stop_token stop);
    QString channelMarks() const;
    void discardPairingCode();
    GatewayDoctorPolicy::Report report(const GatewayLaunch &found) const;

    /// Taken before a wait. It is over after a start or a stop, and when the service has ended.
    struct Generation
    {
        std::stop_token life;
        const qint64 &current;
        qint64 epoch = current;

        bool isOver() const { return life.stop_requested() || epoch != current; }
    };
    Generation generation() const { return {m_life.token(), m_lifecycle.epoch}; }

    GatewayLifecycle m_lifecycle;
    std::unique_ptr<TetheredProcess> m_process;
    bool m_hasAutomation = false;
    bool m_waitsForAutomation = false;
    QString m_launchedToken;
    StopScope m_pollTask;
    StopScope m_life;
};
