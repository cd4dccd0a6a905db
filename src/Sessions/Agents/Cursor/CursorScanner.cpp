/*
 * Builds cards for Cursor conversations from three sources: transcripts below the projects folder,
 * running agent processes, and open editor windows. Where there is a transcript, the card comes
 * from `conversationCard`, which derives the id from the session, so one conversation found twice
 * gets the same id. `addOrPrefer` uses that id to keep the better card. Processes and windows are
 * matched to a transcript through their folder, and a window without one still gets a card of its
 * own.
 */
#include "Sessions/Agents/Cursor/CursorScanner.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Agents/Cursor/CursorProjects.h"
#include "Sessions/Agents/Cursor/CursorTranscript.h"
#include "Sessions/Agents/Cursor/CursorWorkspaces.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Projects/ProjectNames.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto emptyWindow = "empty-window"_L1;

struct Conversation
{
    QString project; ///< the name of its entry
    QString place; ///< its folder, or the transcript if it has none
    StampedFile transcript;
};

QList<Conversation> recentConversations(const ScanContext &scan)
{
    QList<Conversation> conversations;
    for (const QString &project : StampedFile::pathsIn(CursorProjects::root(scan.home))) {
        for (const StampedFile &child : scan.list(project + "/agent-transcripts"_L1)) {
            // A child is either a folder, represented by its newest JSONL file, or a transcript
            // itself; a folder without such a file gives none and is skipped below.
            const auto transcript = child.stamp.isFolder ? Transcripts::findMostRecentJSONLFile(scan, child) : child;
            if (transcript && !Transcripts::sessionId(*transcript).isEmpty() && child.name() != "subagents"_L1)
                conversations << Conversation{Paths::lastComponent(project), child.path, *transcript};
        }
    }
    scan.keepNewest(conversations, [](const Conversation &each) { return each.transcript.stamp.mtime(); });
    return conversations;
}

void readTranscript(const ScanContext &scan, const StampedFile &transcript, const QDateTime &activityAt,
                    AgentSession &card)
{
    card.recentMessages =
        scan.caches.transcripts.get(transcript, CursorTranscript::parseCursorTranscriptUncached).messages;
    card.lastActivity = activityAt;
    card.transcriptPath = transcript.path;
    // Needs `recentMessages` from above, since the status falls back on the messages when the file
    // gives no signals.
    card.status = CursorTranscript::inferCursorAgentStatus(scan.caches, transcript.path, activityAt,
                                                           card.recentMessages, scan.now);
}

AgentSession folderCard(const ScanContext &scan, const QString &key, const QString &cwd, const QString &transcriptPath)
{
    // The current time stands as activity only for cards without a transcript; `readTranscript`
    // overwrites it for the others.
    AgentSession card{.id = "cursor:"_L1 + key,
                      .source = u"cursor"_s,
                      .cwd = cwd,
                      .projectName = scan.displayProjectName(cwd, {}, transcriptPath),
                      .lastActivity = scan.now};
    scan.readBranch(card);
    return card;
}

AgentSession conversationCard(const ScanContext &scan, const StampedFile &transcript, const QString &cwd,
                              const QDateTime &activityAt)
{
    AgentSession card = folderCard(scan, Transcripts::sessionId(transcript), cwd, transcript.path);
    readTranscript(scan, transcript, activityAt, card);
    return card;
}

std::optional<QString> taskLine(const QList<SessionChatMessage> &messages)
{
    if (messages.isEmpty())
        return std::nullopt;
    // Looks only at the messages kept in the card, so this is the first user line among the latest
    // ones, or simply the first line if the user has none there.
    const auto task = std::ranges::find_if(messages, &SessionChatMessage::isUser);
    return Text::clippedLine((task == messages.end() ? messages.first() : *task).text, 72);
}

QList<AgentSession> subagentCards(const ScanContext &scan, const Conversation &conversation, const AgentSession &parent)
{
    QList<AgentSession> cards;
    for (const StampedFile &transcript : StampedFile::list(conversation.place + "/subagents"_L1, ".jsonl"_L1)) {
        if (!scan.isRecent(transcript.stamp.mtime()))
            continue;
        // Copying the parent hands down folder, project name and branch; what comes from the
        // transcript is replaced by `readTranscript`, which must run before `taskLine` reads the
        // messages.
        AgentSession card = parent;
        card.id = u"cursor:sub:%1:%2"_s.arg(Transcripts::sessionId(conversation.transcript),
                                            Transcripts::sessionId(transcript));
        card.source = u"cursor-subagent"_s;
        card.projectName.prepend(u"Sub · ");
        card.parentSessionId = parent.id;
        readTranscript(scan, transcript, transcript.stamp.mtime(), card);
        card.subtitle = taskLine(card.recentMessages);
        cards << card;
    }
    return cards;
}

/// Returns the card that the list has for that session afterwards.
AgentSession &addOrPrefer(QList<AgentSession> &cards, const AgentSession &card, const QString &home)
{
    // The returned reference points into `cards` and is valid only until the list changes again.
    const auto held = std::ranges::find(cards, card.id, &AgentSession::id);
    if (held == cards.end())
        return cards.emplace_back(card);
    return *held = CursorScanner::preferCursorSession(*held, card, home);
}

std::optional<AgentSession> processCard(const ScanContext &scan, int pid)
{
    const QString cwd = scan.processes.folder(pid);
    const bool isWorker = scan.cachedProcessArgs(pid).join(u' ').contains("index.js worker start"_L1);
    if (cwd.isEmpty() || isWorker || ProjectFolders::isSubagentWorktree(cwd))
        return std::nullopt;
    const auto startedAt = scan.startTime(pid);
    const auto transcript = CursorProjects::findMostRecentCursorTranscript(scan, cwd, startedAt);
    // A known start time narrows the search above, so 20 minutes of silence are allowed. Without
    // one an old transcript of the folder could match, hence 30 seconds: a file written 10 minutes
    // ago passes in the first case and not in the second.
    if (!transcript || Transcripts::sessionId(*transcript).isEmpty()
        || scan.age(transcript->stamp.mtime()) > (startedAt ? 1200s : 30s))
        return std::nullopt;
    AgentSession card = conversationCard(scan, *transcript, cwd, transcript->stamp.mtime());
    card.cliPid = pid;
    return card;
}

AgentSession windowCard(const ScanContext &scan, const QString &workspace)
{
    // An open window counts as active at most a minute ago: a transcript last written 10 minutes
    // ago gets an activity of 60 seconds ago, while one from 5 seconds ago keeps its own time.
    if (const auto transcript = CursorProjects::findMostRecentCursorTranscript(scan, workspace))
        return conversationCard(scan, *transcript, workspace,
                                std::max(transcript->stamp.mtime(), scan.now.addSecs(-60)));
    // A hash of the path itself: its encoded form is the same for all names of one length in another script.
    return folderCard(scan, u"open-%1"_s.arg(qHash(workspace) & 0x7fff'ffff), workspace, {});
}

} // namespace

QList<AgentSession> CursorScanner::findCursorSessionsFromTranscripts(const ScanContext &scan)
{
    QList<AgentSession> cards;
    for (const Conversation &conversation : recentConversations(scan)) {
        // If no folder is found for the entry, its name stands in for the path, so the
        // conversation keeps its card.
        const QString cwd = CursorProjects::workspaceOf(scan, conversation.project).value_or(conversation.project);
        const AgentSession card =
            conversationCard(scan, conversation.transcript, cwd, conversation.transcript.stamp.mtime());
        addOrPrefer(cards, card, scan.home);
        for (const AgentSession &subagent : subagentCards(scan, conversation, card))
            addOrPrefer(cards, subagent, scan.home);
    }
    std::ranges::sort(cards, std::greater(), &AgentSession::lastActivity);
    return cards;
}

QList<AgentSession> CursorScanner::discoverLiveCursorSessions(const ScanContext &scan)
{
    QList<AgentSession> live = findActiveCursorSessions(scan);
    if (scan.scope != ScanScope::Live)
        return live;
    return mergeOpenCursorWindows(live, findOpenCursorWindowSessions(scan), scan.home);
}

QList<AgentSession> CursorScanner::findActiveCursorSessions(const ScanContext &scan)
{
    const QStringList executables{u"/cursor.app/contents/macos/cursor"_s,
                                  u"/cursor.app/contents/frameworks/cursor helper"_s,
                                  u"/.local/share/cursor-agent/versions/"_s, u"/share/cursor/cursor"_s};
    QList<AgentSession> cards;
    // Two processes in one folder can lead to the same transcript and so to cards with the same
    // id.
    for (const int pid : scan.findPids(executables, {u"/cursor-agent/index.js"_s}))
        Transcripts::addIfNew(cards, processCard(scan, pid));
    return cards;
}

QList<AgentSession> CursorScanner::findOpenCursorWindowSessions(const ScanContext &scan)
{
    const auto mainPid = CursorWorkspaces::cursorMainPID(scan);
    if (!mainPid)
        return {};
    QList<AgentSession> cards;
    for (const QString &workspace : CursorWorkspaces::discoverOpenCursorWorkspacePaths(scan, *mainPid)) {
        if (workspace.contains(emptyWindow))
            continue;
        AgentSession card = windowCard(scan, workspace);
        // The windows belong to the one main process, so their cards share its PID.
        card.cliPid = mainPid;
        card.subtitle = u"Open window"_s;
        Transcripts::addIfNew(cards, card);
    }
    return cards;
}

AgentSession CursorScanner::preferCursorSession(const AgentSession &a, const AgentSession &b, const QString &home)
{
    // Compared from left to right: a real workspace beats an empty window, then the later activity
    // wins, and name and message count decide only between equal times. A card from 12:00 without
    // messages beats one from 11:59 with six.
    const auto merits = [&](const AgentSession &card) {
        return std::tuple(!card.cwd.contains(emptyWindow) && card.projectName != emptyWindow, card.lastActivity,
                          !ProjectNames::isWeakProjectName(card.projectName, home), card.recentMessages.size());
    };
    // On equal merits the first card stays.
    return merits(a) < merits(b) ? b : a;
}

QList<AgentSession> CursorScanner::mergeOpenCursorWindows(QList<AgentSession> live, const QList<AgentSession> &open,
                                                          const QString &home)
{
    for (const AgentSession &window : open) {
        // A winning window replaces the whole card, PID and subtitle included. This happens to a
        // process card whose transcript is 10 minutes old, because the window's activity is only
        // 60 seconds old.
        AgentSession &card = addOrPrefer(live, window, home);
        card.lastActivity = std::max(card.lastActivity, window.lastActivity);
    }
    return live;
}
