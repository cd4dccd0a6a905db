#include "App/Turn/HostHardwareReply.h"

#include "Platform/Background.h"
#include "System/HostHardwareProfile.h"

using namespace Qt::StringLiterals;

QCoro::Task<TurnAnswer> refreshAndRememberHostHardware()
{
    const auto host = co_await Background::ResultOf([] { return HostHardwareProfile::current(Force::Yes); });
    co_return {u"## This computer\n%1\n\nHost profile cached locally: %2"_s.arg(host.markdown(), host.oneLiner()),
               u"You're on %1 with %2 gigs of RAM."_s.arg(host.chip, QString::number(host.memoryGB))};
}
