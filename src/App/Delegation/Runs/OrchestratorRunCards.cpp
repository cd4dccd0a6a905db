#include "App/Delegation/Runs/OrchestratorRunCards.h"

#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using enum SessionAgentStatus;

namespace {

constexpr QStringView toolPrefix = u"Sub · ";
constexpr qsizetype runMessages = 6;
constexpr qsizetype toolMessages = 4;

void touch(AgentSession &card, SessionAgentStatus status)
{
    card.status = status;
    card.lastActivity = Platform::current().clock->now();
}

void addMessage(AgentSession &card, const QString &text, qsizetype kept)
{
    card.recentMessages << SessionChatMessage{.text = text};
    card.recentMessages = card.recentMessages.last(std::min(kept, card.recentMessages.size()));
}

QString liveWord(const AgentSession &tool, const QString &)
{
    return tool.status == Idle ? u"done"_s : u"running"_s;
}

QString presentedWord(const AgentSession &tool, const QString &detail)
{
    if (tool.status != Idle)
        return tool.status == Running ? u"running"_s : u"processing"_s;
    const bool hasFailed = tool.subtitle == "interrupted"_L1 || detail.contains("error"_L1, Qt::CaseInsensitive);
    return hasFailed ? u"error"_s : u"done"_s;
}

} // namespace

OrchestratorRunCards::OrchestratorRunCards(AppState &app, QString runId)
    : m_app(app), m_runId(std::move(runId)), m_cardId("vessa:"_L1 + m_runId)
{
}

QString OrchestratorRunCards::projectWord(const QString &cwd)
{
    const QString name = Paths::lastComponent(cwd);
    return name.isEmpty() ? u"Orchestrator"_s : name;
}

void OrchestratorRunCards::begin(const QString &task, const QString &cwd,
                                 const std::optional<GitBranchReader::Head> &head)
{
    AgentSession run{.id = m_cardId,
                     .source = u"vessa"_s,
                     .cwd = cwd,
                     .projectName = VessaPersonality::currentName() + u" · "_s + projectWord(cwd),
                     .gitBranch = head ? std::optional(head->branch) : std::nullopt,
                     .gitIsWorktree = head && head->isWorktree,
                     .model = m_app.talk()->activeIntern(),
                     .recentMessages = {{.isUser = true, .text = task}},
                     .subtitle = Text::first(task, 70)};
    touch(run, Running);
    delegation().upsertOrchestratorCard(run);
    m_app.sessions()->refreshSessions();
    delegation().setSessionTracker(SessionTrackerBoard::graph(m_runId, projectWord(cwd), task, {}));
}

void OrchestratorRunCards::noteTool(const QString &name, const QString &phase, const std::optional<QString> &detail)
{
    const bool hasEnded = phase == "end"_L1 || phase == "error"_L1;
    const bool hasDetail = detail && !detail->isEmpty();
    const QString toolId = m_cardId + ":sub:"_L1 + name;
    std::optional<AgentSession> run = card(m_cardId);

    AgentSession tool = card(toolId).value_or(AgentSession{.id = toolId,
                                                           .source = u"vessa-sub"_s,
                                                           .cwd = run ? run->cwd : QString(),
                                                           .projectName = toolPrefix.toString() + name,
                                                           .parentSessionId = m_cardId});
    touch(tool, hasEnded ? Idle : Running);
    tool.subtitle = hasDetail ? Text::first(*detail, 80) : liveWord(tool, {});
    if (hasDetail)
        addMessage(tool, *detail, toolMessages);
    delegation().upsertOrchestratorCard(tool);

    if (run) {
        touch(*run, hasEnded ? Processing : Running);
        if (hasDetail)
            addMessage(*run, name + ": "_L1 + *detail, runMessages);
        delegation().upsertOrchestratorCard(*run);
    }
    publish();
}

void OrchestratorRunCards::noteReply(const QString &text)
{
    std::optional<AgentSession> run = card(m_cardId);
    if (!run)
        return;
    touch(*run, Processing);
    addMessage(*run, Text::first(text, 160), runMessages);
    delegation().upsertOrchestratorCard(*run);
    m_app.sessions()->refreshSessions();
}

void OrchestratorRunCards::finish(const std::optional<QString> &error)
{
    if (std::optional<AgentSession> run = card(m_cardId)) {
        touch(*run, Idle);
        run->recentMessages << SessionChatMessage{.text = error ? "Error: "_L1 + *error : u"Finished"_s};
        for (AgentSession &tool : delegation().orchestratorCards) {
            if (tool.parentSessionId != m_cardId || tool.status == Idle)
                continue;
            touch(tool, Idle);
            if (tool.subtitle == "running"_L1)
                tool.subtitle = u"done"_s;
        }
        delegation().upsertOrchestratorCard(*run);
    }
    publish();
}

void OrchestratorRunCards::interrupt(const QString &reason)
{
    if (std::optional<AgentSession> run = card(m_cardId)) {
        touch(*run, Processing);
        addMessage(*run, reason, runMessages);
        run->subtitle = u"interrupted"_s;
        delegation().upsertOrchestratorCard(*run);
    }
    publish();
}

bool OrchestratorRunCards::present() const
{
    return showBoard(presentedWord);
}

DelegationState &OrchestratorRunCards::delegation() const
{
    return *m_app.delegation();
}

std::optional<AgentSession> OrchestratorRunCards::card(const QString &id) const
{
    const QList<AgentSession> &cards = delegation().orchestratorCards;
    const auto found = std::ranges::find(cards, id, &AgentSession::id);
    return found == cards.end() ? std::nullopt : std::optional(*found);
}

void OrchestratorRunCards::publish() const
{
    showBoard(liveWord);
    m_app.sessions()->refreshSessions();
}

bool OrchestratorRunCards::showBoard(StatusWord statusWord) const
{
    const std::optional<AgentSession> run = card(m_cardId);
    if (!run)
        return false;

    QList<AgentSession> tools = delegation().orchestratorCards;
    tools.removeIf([this](const AgentSession &tool) { return tool.parentSessionId != m_cardId; });
    std::ranges::reverse(tools); // oldest first: tools of one moment then stay in the order in which they came
    stableSort(tools, [](const AgentSession &tool) { return tool.lastActivity; });
    QList<SessionTrackerBoard::SubRun> subs;
    for (const AgentSession &tool : std::as_const(tools)) {
        const QString detail = tool.subtitleText();
        subs.append({tool.projectName.sliced(toolPrefix.size()), detail, statusWord(tool, detail)});
    }
    const QString project = run->projectName.section(u" · "_s, 1);
    delegation().setSessionTracker(SessionTrackerBoard::graph(m_runId, project, run->subtitleText(), subs));
    return true;
}
