#include "Sessions/Discovery/CLI/ShownTalk.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Terminals.h"
#include "Sessions/Discovery/CLI/CLIAgentProcess.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Orders/AgentPrompt.h"

#include <ranges>

using namespace Qt::StringLiterals;
using ShownTalk::gist;

constexpr int coarseness = 8; // seconds: so exactly is the last key known
constexpr qsizetype shortestPrompt = 8, longestPrompt = 60;

QString ShownTalk::gist(const QString &text)
{
    static const Expression rest(uR"([^\p{L}\p{N}]+)");
    return QString(text).remove(rest);
}

/// Empty where it is too short to be told from other words.
static QString lastPrompt(const ShownTalk::Talk &talk)
{
    const auto found =
        std::ranges::find(talk.messages.rbegin(), talk.messages.rend(), true, &SessionChatMessage::isUser);
    const QString prompt = found == talk.messages.rend() ? QString() : gist(found->text).left(longestPrompt);
    return prompt.size() < shortestPrompt ? QString() : prompt;
}

std::optional<QString> ShownTalk::on(const TerminalScreen &screen, const QList<Talk> &talks)
{
    static const Expression emptyTalk(uR"(^\s*(?:┃\s*Ask anything|✓ New session started\s*$))");
    QString shown;
    qsizetype lowest = -1;
    std::optional<QString> name;
    for (const QString &row : screen.rows) {
        if (row.contains(emptyTalk)) {
            lowest = shown.size();
            name = QString();
        }
        shown += gist(row);
    }
    for (const Talk &talk : talks) {
        const QString prompt = lastPrompt(talk);
        const qsizetype place = prompt.isEmpty() ? -1 : shown.lastIndexOf(prompt);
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
    for (int row = screen.cursorRow; row >= 0 && row < screen.rows.size(); --row) {
        const QString typed = gist(screen.rows[row]);
        if (typed.isEmpty() || !draft.contains(typed))
            break;
        screen.rows[row].clear();
    }
    return screen;
}

/// While its screen can't be read, or shows none of them, it shows what it showed before.
static std::optional<QString> read(int pid, const QString &key, const QList<CLIAgentProcess> &agents,
                                   const ScanContext &scan, const QStringList &names,
                                   const std::function<std::optional<QString>(const TerminalScreen &)> &find,
                                   const std::function<std::optional<QString>()> &findByKeys = {})
{
    const QDateTime untouchedSince = scan.terminals.untouchedSince({pid});
    const ShownTalk::Reading last = scan.caches.shownTalks.find(key).value_or(ShownTalk::Reading());
    const bool isOver = last.at > untouchedSince; // else he may still have been typing
    if (last.untouchedSince == untouchedSince && isOver && last.names == names)
        return last.name;
    const auto screen = scan.screenOf(pid);
    const bool isItsOwn = screen && !isOfAnother(*screen, pid, untouchedSince, agents, scan);
    auto shown = isItsOwn ? find(withoutDraft(*screen, pid, agents)) : std::nullopt;
    const bool isOpen = last.isOpen || !last.name || last.names != names;
    if (!screen && findByKeys && isOpen)
        shown = findByKeys();
    const ShownTalk::Reading reading{untouchedSince, scan.now, shown ? shown : last.name, names, isOpen && !shown};
    scan.caches.shownTalks.store(key, reading);
    return reading.name;
}

std::optional<QString> ShownTalk::of(int pid, const QList<CLIAgentProcess> &agents, const QDateTime &lastWritten,
                                     const ScanContext &scan, const std::function<QList<Talk>()> &talks)
{
    const QDateTime untouchedSince = scan.terminals.untouchedSince({pid});
    if (!untouchedSince.isValid() || untouchedSince <= lastWritten.addSecs(coarseness))
        return std::nullopt;
    return read(pid, u"%1 %2"_s.arg(pid).arg(lastWritten.toMSecsSinceEpoch()), agents, scan, {},
                [&](const TerminalScreen &screen) { return on(screen, talks()); });
}

/// None too where several have the same last prompt.
static std::optional<QString> onlyOneOn(const TerminalScreen &screen, QList<ShownTalk::Talk> talks)
{
    const auto shown = ShownTalk::on(screen, talks);
    std::ranges::reverse(talks);
    return shown && !shown->isEmpty() && shown == ShownTalk::on(screen, talks) ? shown : std::nullopt;
}

/// A talk isn't that of an agent whose last key is older than its last prompt.
static QHash<int, QString> typedBy(const QList<int> &pids, QList<ShownTalk::Talk> talks, const Terminals &terminals)
{
    std::ranges::sort(talks, std::greater(), &ShownTalk::Talk::promptedAt);
    QHash<int, QString> typed;
    for (const ShownTalk::Talk &talk : std::as_const(talks)) {
        QList<int> possible = pids;
        possible.removeIf([&](int pid) {
            const QDateTime untouchedSince = terminals.untouchedSince({pid});
            return typed.contains(pid) || (untouchedSince.isValid() && untouchedSince.addSecs(2) < talk.promptedAt);
        });
        if (possible.size() == 1 && talk.promptedAt.isValid())
            typed.insert(possible[0], talk.name);
    }
    return typed;
}

QHash<int, QString> ShownTalk::ofNeighbours(const QList<int> &pids, const QList<CLIAgentProcess> &agents,
                                            const ScanContext &scan, const QStringList &names,
                                            const std::function<QList<Talk>()> &talks)
{
    QHash<int, QString> shown;
    for (const int pid : pids) {
        // A neighbour that has ended leaves its talk behind.
        if (names.isEmpty() || (pids.size() < 2 && !scan.caches.shownTalks.find(QString::number(pid))))
            continue;
        const auto find = [&](const TerminalScreen &screen) { return onlyOneOn(screen, talks()); };
        const auto findByKeys = [&] {
            const QString name = pids.size() > 1 ? typedBy(pids, talks(), scan.terminals).value(pid) : QString();
            return name.isEmpty() ? std::nullopt : std::optional(name);
        };
        const auto name = read(pid, QString::number(pid), agents, scan, names, find, findByKeys);
        if (name && names.contains(*name))
            shown.insert(pid, *name);
    }
    const QStringList all = shown.values();
    shown.removeIf([&](const auto &talk) { return all.count(talk.value()) > 1; }); // one may only quote the other
    return shown;
}
