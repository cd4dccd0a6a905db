/*
 * Tells from the text on a terminal, or from its title, which conversation an agent has before it.
 * `now` reads the screen of a process, drops the row where the user is typing, and has `on` look
 * for the last prompt of each candidate; the one that stands lowest wins. A result is cached by
 * the agent's key until the terminal is touched again or the candidates change. `titles` and
 * `isCalled` work apart from that, on window and pane titles. In doubt, the functions here give no
 * answer rather than a likely one.
 */
#include "Sessions/Discovery/CLI/ShownTalk.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Platform/Facilities/Windows.h"
#include "Sessions/Discovery/CLI/CLIAgentProcess.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Orders/AgentPrompt.h"

#include <ranges>

using namespace Qt::StringLiterals;
using ShownTalk::gist;

// Counted in letters and digits, after `gist`. A prompt below 8 has to fill a row marked with "›";
// a longer one is cut to 60, so that its beginning is enough to find it.
constexpr qsizetype shortestPrompt = 8, longestPrompt = 60;

QString ShownTalk::gist(const QString &text)
{
    // "Fix it, now!" becomes "Fixitnow", and so does the same text broken over two rows once they
    // are joined.
    static const Expression rest(uR"([^\p{L}\p{N}]+)");
    return QString(text).remove(rest);
}

static QString lastPrompt(const ShownTalk::Talk &talk)
{
    const auto found =
        std::ranges::find(talk.messages.rbegin(), talk.messages.rend(), true, &SessionChatMessage::isUser);
    return found == talk.messages.rend() ? QString() : gist(found->text).left(longestPrompt);
}

std::optional<QString> ShownTalk::on(const TerminalScreen &screen, const QList<Talk> &talks)
{
    // Where a hint can't be told from what is typed, OpenCode's name above it is left.
    static const Expression emptyTalk(
        uR"(^\s*(?:▐\S+\s+Claude Code v|┃\s*Ask anything|█▀▀█ █▀▀█ █▀▀█ █▀▀▄|✓ New session started\s*$))");
    // All rows joined without breaks, so a prompt that runs over several rows is found as one
    // piece. Places below are offsets into this text, and a greater one stands lower on the
    // screen.
    QString shown;
    QHash<QString, qsizetype> marked; // Codex's prompts: a short one can't be told from other words elsewhere
    // -1 also stands for a prompt that isn't found, so that the strict comparison below turns it
    // down.
    qsizetype lowest = -1;
    std::optional<QString> name;
    for (const QString &row : screen.rows) {
        if (row.contains(emptyTalk)) {
            // The start screen of a new conversation competes like a prompt: what stands above it
            // is from an earlier one and loses, what was prompted below it wins.
            lowest = shown.size();
            name = QString();
        }
        const QString words = gist(row);
        // The whole row is the key, so "yes" is found in "› yes" but not in "› yes please". Where
        // rows are alike, the lowest replaces the others.
        if (row.startsWith(u'›'))
            marked.insert(words, shown.size());
        shown += words;
    }
    for (const Talk &talk : talks) {
        const QString prompt = lastPrompt(talk);
        const bool isShort = prompt.size() < shortestPrompt;
        const qsizetype place = prompt.isEmpty() ? -1 : isShort ? marked.value(prompt, -1) : shown.lastIndexOf(prompt);
        // At equal places the first of the talks keeps its win. `onlyOneOn` relies on that.
        if (place > lowest) {
            lowest = place;
            name = talk.name;
        }
    }
    return name;
}

/// Of a terminal program's tabs only the one in front may be readable, whichever is asked for.
static bool isOfAnother(const TerminalScreen &screen, int pid, const QDateTime &untouchedSince,
                        const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    // If two sessions give the same rows, these are taken to be those of the one touched last.
    // With equal times each rules out the other, and neither gets a name.
    return std::ranges::any_of(agents, [&](const CLIAgentProcess &other) {
        if (other.pid == pid || other.role != CLIAgentProcess::Role::Session
            || scan.terminals.untouchedSince({other.pid}) < untouchedSince)
            return false;
        const auto theirs = scan.screenOf(other.pid);
        return theirs && theirs->rows == screen.rows;
    });
}

/// What is still being typed may have been said in another talk before.
static TerminalScreen withoutDraft(TerminalScreen screen, int pid, const QList<CLIAgentProcess> &agents)
{
    const auto agent = std::ranges::find(agents, pid, &CLIAgentProcess::pid);
    const auto prompt = agent == agents.end() ? std::nullopt : AgentPrompt::on(screen, agent->kind);
    const QString draft = prompt ? gist(prompt->text.value_or(QString())) : QString();
    // Goes up from the cursor while the rows are part of the draft, as a long draft covers
    // several. An empty draft contains no typed row, so nothing is cleared then, and a cursor
    // outside the rows ends the loop at once.
    for (int row = screen.cursorRow; row >= 0 && row < screen.rows.size(); --row) {
        const QString typed = gist(screen.rows[row]);
        if (typed.isEmpty() || !draft.contains(typed))
            break;
        // Cleared rather than removed, so that the row numbers still hold.
        screen.rows[row].clear();
    }
    return screen;
}

/// None too where several have the same last prompt.
static std::optional<QString> onlyOneOn(const TerminalScreen &screen, QList<ShownTalk::Talk> talks)
{
    // If two talks end with the same prompt, both have the same place and the first in the list
    // wins. Searching again in reverse order then gives the other name, and the difference shows
    // that the answer is not clear.
    const auto shown = ShownTalk::on(screen, talks);
    std::ranges::reverse(talks);
    return shown == ShownTalk::on(screen, talks) ? shown : std::nullopt;
}

QHash<int, QString> ShownTalk::now(const QList<int> &pids, const QList<CLIAgentProcess> &agents,
                                   const ScanContext &scan, const QStringList &names,
                                   const std::function<QList<Talk>()> &talks)
{
    QHash<int, QString> shown;
    for (const int pid : pids) {
        const QDateTime untouchedSince = scan.terminals.untouchedSince({pid});
        // Each of `pids` must be among `agents`, as the entry found is used directly.
        const QString key = std::ranges::find(agents, pid, &CLIAgentProcess::pid)->key;
        Reading reading = scan.caches.shownTalks.find(key).value_or(Reading());
        const bool isOver = reading.at > untouchedSince; // else he may still have been typing
        // A new conversation among the names may be the very one on the screen, so a change there
        // calls for another look even at an untouched terminal. `talks` is called nowhere else,
        // which spares loading the messages while the reading holds.
        if (reading.untouchedSince != untouchedSince || !isOver || reading.names != names) {
            reading = {untouchedSince, scan.now, std::nullopt, names};
            const auto screen = scan.screenOf(pid);
            if (screen && !isOfAnother(*screen, pid, untouchedSince, agents, scan))
                reading.name = onlyOneOn(withoutDraft(*screen, pid, agents), talks());
            // Stored without a name too, so that a screen that tells nothing isn't read again in
            // each scan.
            scan.caches.shownTalks.store(key, reading);
        }
        // An empty name counts here: it means a new conversation, while no name means that nothing
        // is known.
        if (reading.name)
            shown.insert(pid, *reading.name);
    }
    const QStringList all = shown.values();
    // The names were counted before the removal, so all that share one go together. Several agents
    // may well show a new conversation at once, hence the exception for empty names.
    shown.removeIf([&](const auto &talk) { return !talk.value().isEmpty() && all.count(talk.value()) > 1; }); // a quote
    return shown;
}

static WindowId windowOf(const CLIAgentProcess &agent, const QList<DesktopWindow> &windows, const ScanContext &scan)
{
    for (int owner = agent.parent; owner > 1;
         owner = scan.processes.status(owner).value_or(Processes::Status()).parent) {
        const auto count = std::ranges::count(windows, owner, &DesktopWindow::ownerPid);
        // Of several windows with one owner none can be chosen, so 0 sends the caller to the pane
        // title.
        if (count > 0)
            return count == 1 ? std::ranges::find(windows, owner, &DesktopWindow::ownerPid)->id : 0;
    }
    return 0;
}

/// Asking tmux takes a while, so only about one that has drawn since.
static QString paneTitle(const CLIAgentProcess &agent, const ScanContext &scan)
{
    constexpr qint64 coarseness = 8;
    const QDateTime drawnAt = scan.terminals.drawnAt({agent.pid});
    const auto known = scan.caches.paneTitles.find(agent.key);
    // A drawing may be up to 8 seconds older in the record than on the screen, so a title read
    // within that time after it is not relied on. One read in this very scan is.
    if (known && (known->readAt == scan.now || (drawnAt.isValid() && known->readAt > drawnAt.addSecs(coarseness))))
        return known->title;
    const QString title = scan.terminals.paneTitle({agent.pid});
    scan.caches.paneTitles.store(agent.key, {title, scan.now});
    return title;
}

QHash<int, QString> ShownTalk::titles(const QList<CLIAgentProcess> &agents, const ScanContext &scan)
{
    static const Expression state(uR"(^(?:[\x{2800}-\x{28FF}] |\[ . \] Action Required \| ))"); // it turns or blinks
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
        // The title of a window that several agents share could belong to any of them, so it is
        // given to none.
        if (const QList<int> pids = windowIds.keys(window.id); pids.size() == 1)
            titles.insert(pids[0], window.title);
    }
    for (QString &title : titles)
        title.remove(state);
    return titles;
}

bool ShownTalk::isCalled(const QString &name, const QString &title)
{
    return !title.isEmpty() && (title.endsWith("..."_L1) ? name.startsWith(title.chopped(3)) : name == title);
}
