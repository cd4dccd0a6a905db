#include "Windows/Tiling/TerminalTabSplitter.h"

#include "Platform/Log.h"
#include "Windows/Tiling/ManagedWindow.h"

using namespace Qt::StringLiterals;
using DetachAppResult = TerminalArrangeReport::DetachAppResult;
using enum DetachAppResult::Status;

constexpr int mostMovesInAPass = 16;
constexpr int passes = 2; // a terminal that has refused to move a tab gets a second try

static DetachAppResult detachTabsOf(const QString &appName, Windows &windows, const Processes &processes)
{
    const auto withSeveralTabs = [&] {
        QList<ManagedWindow> found = ManagedWindow::all(windows, processes);
        found.removeIf(
            [&](const ManagedWindow &each) { return each.appName != appName || !windows.hasSeveralTabs(each.window); });
        return found;
    };
    QList<ManagedWindow> left = withSeveralTabs();
    DetachAppResult result{appName, AlreadySingleTab, int(left.size())};
    if (left.isEmpty())
        return result;

    for (int pass = 0; pass < passes; ++pass) {
        for (int moves = 0; moves < mostMovesInAPass && !left.isEmpty(); ++moves) {
            const bool hasMoved = windows.moveTabOut(left.last().window);
            left = withSeveralTabs();
            if (!hasMoved) {
                log(u"[TabSplitter] %1 peel failed: no new window"_s.arg(appName));
                break;
            }
            ++result.tabsDetached;
        }
    }
    result.status = left.isEmpty() && result.tabsDetached > 0 ? Detached : MenuFailed;
    if (result.status == MenuFailed) {
        result.detail = result.tabsDetached > 0
            ? u"%1 multi-tab window(s) remain after %2 move(s)"_s.arg(left.size()).arg(result.tabsDetached)
            : u"This terminal's tabs could not be made windows"_s;
    }
    return result;
}

std::optional<TerminalArrangeReport::DetachSummary> TerminalTabSplitter::detachTabsToWindows(Windows &windows,
                                                                                             const Processes &processes)
{
    QStringList running;
    for (const ManagedWindow &each : ManagedWindow::all(windows, processes)) {
        if (each.tabs == ManagedWindow::Tabs::Detachable && !running.contains(each.appName))
            running << each.appName;
    }
    running.sort();
    TerminalArrangeReport::DetachSummary summary;
    for (const QString &appName : std::as_const(running))
        summary.apps << detachTabsOf(appName, windows, processes);
    const bool hadTabs = std::ranges::any_of(summary.apps, &DetachAppResult::multiTabWindows);
    return hadTabs ? std::optional(summary) : std::nullopt;
}
