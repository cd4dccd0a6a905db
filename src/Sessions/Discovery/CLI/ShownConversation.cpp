/*
 * Finds the title that the terminal of a session agent shows, and compares it with conversation
 * names. `titles` climbs from an agent through its parent processes to one that owns a desktop
 * window. Where that gives no single window, it takes the title of the tmux pane, which is cached
 * between readings. The signs of a tool's state are cut off last, from both sorts of title, so
 * that `isCalled` can compare what is left with a name.
 */
#include "Sessions/Discovery/CLI/ShownConversation.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Facilities/Windows.h"
#include "Sessions/Discovery/CLI/CLIAgentProcess.h"
#include "Sessions/Discovery/ScanContext.h"

using namespace Qt::StringLiterals;

QString ShownConversation::gist(const QString &text)
{
    static const Expression rest(uR"([^\p{L}\p{N}]+)");
    return QString(text).remove(rest);
}

static WindowId windowOf(const CLIAgentProcess &agent, const QList<DesktopWindow> &windows, const ScanContext &scan)
{
    // The nearest ancestor that owns a window decides. If it owns two, the result is 0, since
    // nothing tells which of them has the agent, and the caller asks for the pane instead.
    for (int owner = agent.parent; owner > 1;
         owner = scan.processes.status(owner).value_or(Processes::Status()).parent) {
        const auto count = std::ranges::count(windows, owner, &DesktopWindow::ownerPid);
        if (count > 0)
            return count == 1 ? std::ranges::find(windows, owner, &DesktopWindow::ownerPid)->id : 0;
    }
    return 0;
}

/// Asking tmux takes a while, so it is asked only about an agent that has drawn since the last time.
static QString paneTitle(const CLIAgentProcess &agent, const ScanContext &scan)
{
    constexpr qint64 coarseness = 8;
    const QDateTime drawnAt = scan.terminals.drawnAt({agent.pid});
    const auto known = scan.caches.paneTitles.find(agent.key);
    // After a drawing at 12:00:00, a title read at 12:00:08 is asked for again, while one read at
    // 12:00:09 is kept.
    if (known && (known->readAt == scan.now || (drawnAt.isValid() && known->readAt > drawnAt.addSecs(coarseness))))
        return known->title;
    const QString title = scan.terminals.paneTitle({agent.pid});
    scan.caches.paneTitles.store(agent.key, {title, scan.now});
    return title;
}

QHash<int, QString> ShownConversation::titles(const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    // "⠋ shop" while Codex works, "[ ! ] Action Required | shop" while it waits: the sign turns or blinks.
    static const Expression state(uR"(^(?:[\x{2800}-\x{28FF}] |\[ . \] Action Required \| ))");
    const QList<DesktopWindow> windows = scan.windows.all();
    QHash<int, WindowId> windowIds;
    QHash<int, QString> titles;
    for (const CLIAgentProcess &agent : agents) {
        if (agent.role != CLIAgentProcess::Role::Session)
            continue;
        if (const WindowId window = windowOf(agent, windows, scan))
            windowIds.insert(agent.pid, window);
        else
            titles.insert(agent.pid, paneTitle(agent, scan));
    }
    for (const DesktopWindow &window : windows) {
        // Two agents below one window share its id, so neither gets an entry.
        if (const QList<int> pids = windowIds.keys(window.id); pids.size() == 1)
            titles.insert(pids[0], window.title);
    }
    for (QString &title : titles)
        title.remove(state);
    return titles;
}

bool ShownConversation::isCalled(const QString &name, const QString &title)
{
    // "Count the be..." loses its three dots and then fits "Count the beans".
    return !title.isEmpty() && (title.endsWith("..."_L1) ? name.startsWith(title.chopped(3)) : name == title);
}
