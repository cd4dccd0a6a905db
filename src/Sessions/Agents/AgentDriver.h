#pragma once

#include "Sessions/Briefs/Conversation.h"
#include "Sessions/Discovery/CLI/CLIAgentSessions.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Orders/AgentPrompt.h"
#include "Sessions/Orders/AgentReadinessPolicy.h"
#include "Sessions/Orders/OrderReceipt.h"

#include <array>

class Platform;
struct DiscoveryCaches;

/// What one coding agent does in a way of its own; mere facts stand in its `CodingAgent`. What a driver doesn't name is
/// done as here. They may block: never call one on the main thread.
struct AgentDriver
{
    using Cards = QList<AgentSession>;
    using Processes = QList<CLIAgentProcess>;
    using Scanner = Cards (*)(const ScanContext &);

    /// All that a scan shows of it. Agents that are found together name the same function, which runs once.
    std::array<Scanner, 2> scanners{CLIAgentSessions::findAllCLIAgentSessions};
    /// Its sessions that run, read anew.
    Scanner running = CLIAgentSessions::runningCards;
    /// The cards of its own among all the agents that one look has found. By default each has the session of its folder
    /// that was written since it began; `TranscriptOwners` settles doubts.
    RunningCards (*cardsOf)(LiveAgentKind, const Processes &all, const ScanContext &) = CLIAgentSessions::cardsByFolder;
    /// The files of its sessions, open or not.
    QList<StampedFile> (*files)(LiveAgentKind, const ScanContext &) = CLIAgentSessions::filesBelowFolder;
    /// What such a file tells. Without this, its sessions are known only as long as they run.
    CLITranscript (*read)(const QString &path) = nullptr;
    /// What it does right now, told between two scans by its files, which were last written at `activityAt`. None where
    /// only a scan can tell.
    std::optional<SessionAgentStatus> (*status)(const AgentSession &, const QDateTime &activityAt, const QDateTime &now,
                                                DiscoveryCaches &) = none;
    /// The last lines of that time, oldest first, where no transcript holds them.
    QList<DayRecapPolicy::TimedLine> (*linesIn)(const Conversation::Span &, const AgentSession &,
                                                qsizetype limit) = none;

    /// What stands at its prompt.
    std::optional<AgentPrompt> (*promptOn)(const TerminalScreen &) = none;
    /// Whether it may ask something before its first prompt, such as "trust this folder?".
    bool (*mayShowOpeningDialog)(const AgentSession &, const Cards &running, const Platform &) = none;
    /// Why it may get no order now; the end of a sentence about it.
    std::optional<QString> (*obstacle)(const AgentReadinessPolicy::Sighting &,
                                       const QDateTime &now) = AgentReadinessPolicy::usualObstacle;
    /// What follows the order's mark in its conversations; none if it has not got the order.
    std::optional<QString> (*writtenSince)(const AgentSession &, const QString &mark) = OrderReceipt::inConversations;

    // Its keys
    int keysToStop = 1; ///< two for a tool that asks whether the first was meant
    bool returnApproves = false; ///< at a dialog, which another agent of its folder may show
    bool altReturnSends = false; ///< at its prompt, and chooses in no menu
    bool putsDraftAside = false; ///< at Ctrl+S, until the next prompt is sent

    /// By what it has written since an order: its answer if nobody is signed in. Empty if it works, none if it has not
    /// answered yet. Null if it takes no order without a sign-in.
    std::optional<QString> (*refusalIn)(const QString &written) = nullptr;

    /// For what an agent doesn't have: an empty answer.
    template<typename Answer, typename... Arguments>
    static Answer none(Arguments...)
    {
        return {};
    }

    /// The driver of that kind, or of the agent that a card shows.
    static const AgentDriver &of(LiveAgentKind kind);
    static const AgentDriver &of(const AgentSession &card) { return of(LiveAgentKinds::fromSource(card.source)); }

    /// Whether it is among the agents that `CLIAgentProcess` finds.
    bool isFoundByProcess() const { return running == CLIAgentSessions::runningCards; }
    /// Whether it asks before it trusts what the settings of a new folder say.
    bool hasOpeningDialog() const { return mayShowOpeningDialog != AgentDriver().mayShowOpeningDialog; }
    /// Whether its sessions are found when they have ended.
    bool keepsSessions() const { return read || scanners[1]; }
};

/// Each stands in the folder of its agent.
namespace AgentDrivers {

extern const AgentDriver claude, codex, cursor, grok, openCode, pi;

} // namespace AgentDrivers
