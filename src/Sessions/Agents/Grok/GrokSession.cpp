/*
 * Turns one session into a card, from its summary, its transcript and the state the scanner gave
 * it. Summary and transcript are fetched through the scan's caches, so summary may be called
 * repeatedly, as the scanner does for its filters. settleFolder changes the session itself and has
 * to run before card, which takes the folder as it stands.
 */
#include "Sessions/Agents/Grok/GrokSession.h"

#include "Platform/Text.h"
#include "Sessions/Agents/Grok/GrokActivity.h"
#include "Sessions/Agents/Grok/GrokChat.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Projects/ProjectNames.h"

using namespace Qt::StringLiterals;

static std::optional<QString> projectPathFromTranscript(const ScanContext &scan, const QString &transcriptPath)
{
    const auto name = scan.projectNameFromTranscriptPaths(transcriptPath);
    return name ? ProjectFolders::projectNamed(*name, scan.home) : std::nullopt;
}

static QString nameWithoutProject(LiveAgentKind kind, const GrokSummary &summary,
                                  const QList<SessionChatMessage> &messages)
{
    // The topic comes first: the title or the user's latest message. Without either, the name is
    // that of the tool, with the model after a dot if it is known.
    if (const QString topic = GrokChat::topic(summary.title, messages); !topic.isEmpty())
        return Text::clippedLine(topic, 40);
    const QString &label = LiveAgentKinds::displayName(kind);
    return summary.model.isEmpty() ? label : label + u" · "_s + summary.model;
}

QString GrokSession::transcriptPath() const
{
    return sessionDir.isEmpty() ? QString() : sessionDir + "/chat_history.jsonl"_L1;
}

GrokSummary GrokSession::summary(const ScanContext &scan) const
{
    // Without a folder, the path would lead to a file at the root. An empty summary stands for
    // "nothing known".
    if (sessionDir.isEmpty())
        return {};
    return scan.caches.grokSummaries.get(sessionDir + "/summary.json"_L1, GrokSummary::read);
}

void GrokSession::settleFolder(const ScanContext &scan)
{
    // A folder that already points to a project is never replaced.
    if (!ProjectFolders::isGenericHomeCwd(cwd, scan.home))
        return;
    // The summary's folder goes before a project guessed from the transcript. If neither helps,
    // the old folder stays.
    if (const QString named = summary(scan).cwd; !ProjectFolders::isGenericHomeCwd(named, scan.home))
        cwd = named;
    else
        cwd = projectPathFromTranscript(scan, transcriptPath()).value_or(cwd);
}

AgentSession GrokSession::card(const ScanContext &scan, LiveAgentKind kind) const
{
    const GrokSummary about = summary(scan);
    const QString transcript = transcriptPath();
    const auto messages = scan.caches.transcripts.get(transcript, GrokChat::parseGrokChatHistoryUncached).messages;
    // A generic home folder says nothing about the project, so the name is left empty there and
    // the weak name check below decides on the substitute.
    const bool hasProject = !ProjectFolders::isGenericHomeCwd(cwd, scan.home);
    const QString name = hasProject ? scan.displayProjectName(cwd, sessionDir, transcript) : QString();
    // The source in front of the id keeps sessions of Grok and OpenGrok apart even if their ids
    // are equal.
    AgentSession result{.id = LiveAgentKinds::sessionSource(kind) + u':' + id,
                        .source = LiveAgentKinds::sessionSource(kind),
                        .cwd = cwd,
                        .projectName = ProjectNames::isWeakProjectName(name, scan.home)
                            ? nameWithoutProject(kind, about, messages)
                            : name,
                        .model = about.model.isEmpty() ? std::nullopt : std::optional(about.model),
                        .status = GrokActivity::inferGrokStatus(scan.caches, sessionDir, activityAt, scan.now),
                        .recentMessages = messages,
                        .lastActivity = activityAt,
                        .transcriptPath = transcript.isEmpty() ? std::nullopt : std::optional(transcript),
                        .cliPid = pid,
                        .subtitle = GrokChat::grokSubtitle(about.title, messages)};
    // The branch is read into the finished card, so its folder has to be set by now.
    scan.readBranch(result);
    return result;
}
