#include "Windows/Tiling/TerminalArrangeReport.h"

using namespace Qt::StringLiterals;
using DetachAppResult = TerminalArrangeReport::DetachAppResult;
using enum DetachAppResult::Status;

static QString plural(int count)
{
    return count == 1 ? QString() : u"s"_s;
}

QString DetachAppResult::line() const
{
    if (status == AlreadySingleTab)
        return appName + ": already one tab per window"_L1;
    if (status == MenuFailed)
        return u"%1: could not move tabs (%2)"_s.arg(appName, detail.isEmpty() ? u"menu action failed"_s : detail);
    return u"%1: detached %2 tab%3 → new window%3 (from %4 multi-tab window%5)"_s.arg(
        appName, QString::number(tabsDetached), plural(tabsDetached), QString::number(multiTabWindows),
        plural(multiTabWindows));
}

int TerminalArrangeReport::DetachSummary::totalDetached() const
{
    int total = 0;
    for (const DetachAppResult &app : apps)
        total += app.tabsDetached;
    return total;
}

bool TerminalArrangeReport::DetachSummary::anyFailure() const
{
    return std::ranges::find(apps, MenuFailed, &DetachAppResult::status) != apps.end();
}

TerminalArrangeReport::Outcome TerminalArrangeReport::outcome() const
{
    const bool hasAllWorked = windowsMoved > 0 && windowsFailed.isEmpty() && !hasTabsLeft();
    if (hasAllWorked && (windowsMoved > 1 || tabsDetached() > 0 || !detach))
        return Outcome::Ok;
    return windowsMoved > 0 || tabsDetached() > 0 ? Outcome::Partial : Outcome::Failed;
}

QString TerminalArrangeReport::chatSummary() const
{
    constexpr QStringView headlines[] = {u"OK — terminals arranged.",
                                         u"Partial success — some steps finished; see details.",
                                         u"Could not fully arrange terminals."};
    QStringList lines{headlines[int(outcome())].toString()}, notes = hints;
    if (outcome() != Outcome::Ok && !notes.isEmpty()) // some views show only the first line
        lines.first() += u' ' + notes.takeFirst();
    if (detach) {
        lines << u"Detach tabs: forced"_s;
        for (const DetachAppResult &app : detach->apps)
            lines << u"  · "_s + app.line();
    }
    if (!appsUsed.isEmpty())
        lines << "Apps: "_L1 + appsUsed.join(", "_L1);
    QString layout = layoutResolved;
    if (layoutRequested == "auto"_L1)
        layout += " (auto)"_L1;
    else if (layoutRequested != layoutResolved)
        layout += u" (requested %1)"_s.arg(layoutRequested);
    lines << u"Layout: %1 · scope %2 · %3"_s.arg(layout, scope, screenName);
    lines << u"Tiled: %1/%2 window"_s.arg(windowsMoved).arg(windowsFound) + plural(windowsFound)
            + (cappedToMax ? " (capped)"_L1 : ""_L1);
    if (!windowsFailed.isEmpty())
        lines << "Failed to move: "_L1 + windowsFailed.join(", "_L1);
    if (!unsupportedDetachApps.isEmpty())
        lines << u"Tab-detach not supported for: %1 (open as separate windows, then arrange)."_s.arg(
            unsupportedDetachApps.join(", "_L1));
    return (lines + notes).join(u'\n');
}
