#pragma once

#include "Channels/GatewayDoctorPolicy.h"
#include "Platform/Published.h"

#include <QCoroTask>

/// The child process that brings messages from Telegram and iMessage. There is none yet: it is never online, and
/// starting it says so.
class MessagingGatewayService : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isOnline, setIsOnline)
    PUBLISHED(QString, statusLine, setStatusLine)
    PUBLISHED(bool, telegramLive, setTelegramLive)
    PUBLISHED(bool, imessageLive, setImessageLive)
    PUBLISHED(QString, lastError, setLastError)

public:
    static MessagingGatewayService &shared();

    static bool wantsGateway();
    static int port();

    QCoro::Task<> startGateway();
    void stopGateway() {}
    QCoro::Task<> refreshStatus() { co_return; }
    [[nodiscard]] QCoro::Task<GatewayDoctorPolicy::Report> runDoctor() const;
};
