#include "App/Turn/HostHardwareReply.h"

#include "Platform/Background.h"
#include "System/HostHardwareProfile.h"

using namespace Qt::StringLiterals;

QCoro::Task<QString> refreshAndRememberHostHardware()
{
    const auto host = co_await Background::ResultOf([] { return HostHardwareProfile::current(Force::Yes); });
    co_return u"SPEAK: You're on %1 with %2 gigs of RAM.\nCHAT:\n## This computer\n%3\n\nHost profile cached locally: %4"_s
        .arg(host.chip, QString::number(host.memoryGB), host.markdown(), host.oneLiner());
}
