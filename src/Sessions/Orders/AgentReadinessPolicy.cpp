#include "Sessions/Orders/AgentReadinessPolicy.h"

#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

bool AgentReadinessPolicy::showsDialog(const AgentSession &card)
{
    return !card.recentMessages.isEmpty() && card.recentMessages.constLast().pendingBlockingTool;
}

std::optional<QString> AgentReadinessPolicy::obstacle(const Sighting &sighting, const QDateTime &now)
{
    const AgentSession &card = sighting.card;
    // Codex's files do not tell of every dialog, nor always whose it is.
    if (showsDialog(card) || (card.source == "codex"_L1 && sighting.tabTitle.contains("Action Required"_L1)))
        return atDialog;

    const bool hasWorked = !card.recentMessages.isEmpty() && card.lastActivity > sighting.startedAt.addSecs(1);
    if (hasWorked)
        return std::nullopt;
    // Claude Code tells of its opening dialogs as of any other, and loses nothing while it starts.
    if (LiveAgentKinds::fromSource(card.source) == LiveAgentKind::Claude) {
        return sighting.mayShowOpeningDialog
            ? std::optional(u"it may show a question, which Return would answer; give it its next prompt by hand"_s)
            : std::nullopt;
    }
    if (sighting.mayShowOpeningDialog && sighting.startedAt.addSecs(startUpTime.count()) <= now)
        return u"it may still show an opening question, which Return would answer; give it its first prompt by hand"_s;
    // OpenCode drops what it reads until it has set its title, which takes long on a busy machine.
    const bool mayBeLoading =
        card.source == "opencode"_L1 && !Text::startsWithAny(sighting.tabTitle, {u"OpenCode", u"OC | "});
    const std::chrono::seconds startUp = mayBeLoading ? 40s : startUpTime;
    if (sighting.startedAt.addSecs(startUp.count()) > now)
        return justStarted;
    return std::nullopt;
}

TerminalKey AgentReadinessPolicy::unseenLineEnd(const AgentSession &card)
{
    const CodingAgent &agent = CodingAgents::of(LiveAgentKinds::fromSource(card.source));
    return agent.altReturnSends ? TerminalKey::AltReturn : TerminalKey::Return;
}

QString AgentReadinessPolicy::asPlainRequest(const QString &order, const QString &mark)
{
    const QString text = order.trimmed();
    if (text.isEmpty())
        return {};
    return (text.front().isLetterOrNumber() ? text : "Task: "_L1 + text) + "\n\n"_L1 + mark;
}
