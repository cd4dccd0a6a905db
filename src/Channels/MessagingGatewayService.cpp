#include "Channels/MessagingGatewayService.h"

#include "Platform/Platform.h"
#include "Settings/ChannelSettings.h"

using namespace Qt::StringLiterals;

static QString notAvailable()
{
    return u"The messaging gateway isn't available yet"_s;
}

MessagingGatewayService &MessagingGatewayService::shared()
{
    return Platform::current().shared<MessagingGatewayService>();
}

bool MessagingGatewayService::wantsGateway()
{
    return BrillhavenSettings::telegramEnabled() || BrillhavenSettings::imessageEnabled();
}

int MessagingGatewayService::port()
{
    const int stored = WholeSetting{u"brillhaven.messagingGatewayPort", 0, 0, std::numeric_limits<int>::max()}();
    return stored >= 1 ? stored : 9988;
}

QCoro::Task<> MessagingGatewayService::startGateway()
{
    setLastError(notAvailable());
    setStatusLine(u"Start failed"_s);
    co_return;
}

QCoro::Task<GatewayDoctorPolicy::Report> MessagingGatewayService::runDoctor() const
{
    const bool isWanted = wantsGateway();
    const QString state = isWanted ? u"Enabled"_s : u"Disabled — enable Telegram and/or iMessage"_s;
    co_return GatewayDoctorPolicy::Report{.checks = {{u"enabled"_s, u"Gateway process"_s, isWanted, state},
                                                     {u"script"_s, u"gateway.mjs"_s, false, notAvailable()}},
                                          .summary =
                                              isWanted ? u"Gateway offline · :%1"_s.arg(port()) : u"Gateway off"_s};
}

#include "moc_MessagingGatewayService.cpp"
