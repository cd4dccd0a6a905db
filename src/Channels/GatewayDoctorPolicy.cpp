/*
 * Words the state of the gateway for a chat message and for a menu title. Everything here depends
 * on the arguments alone.
 */
#include "Channels/GatewayDoctorPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString GatewayDoctorPolicy::Check::mark() const
{
    return ok ? u"✓"_s : u"✗"_s;
}

GatewayDoctorPolicy::Check GatewayDoctorPolicy::automationCheck(bool isReachable)
{
    return {u"automation"_s, u"Brillhaven brain"_s, isReachable,
            isReachable ? u"AutomationServer :19877 reachable"_s
                        : u"AutomationServer offline — is Brillhaven running?"_s};
}

QString GatewayDoctorPolicy::chatBody(const Report &report)
{
    // The empty third entry becomes a blank line, which sets the checks apart from the summary in
    // Markdown.
    QStringList lines{u"# Gateway Doctor"_s, report.summary, {}};
    for (const Check &check : report.checks)
        lines << u"%1 **%2** — %3"_s.arg(check.mark(), check.title, check.detail);
    // The verdict comes from `overallOK` and is not derived from the checks, so whoever fills the
    // report has to keep them in agreement.
    lines << QString() << (report.overallOK ? u"Overall: messaging channels ready."_s : u"Overall: fix the ✗ items."_s);
    return lines.join(u'\n');
}

QString GatewayDoctorPolicy::menuStatusTitle(bool enabled, bool online, const QString &statusLine)
{
    if (!enabled)
        return u"Gateway: off"_s;
    if (online)
        return u"Gateway: online"_s;
    return "Gateway: "_L1 + (statusLine.isEmpty() ? u"offline"_s : Text::clipped(statusLine, 40, 37));
}
