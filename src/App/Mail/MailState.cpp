#include "App/Mail/MailState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Island/IslandState.h"
#include "App/Presence/Presence.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"

using namespace Qt::StringLiterals;

MailState::MailState(AppState &app)
    : emailHandoffFlow(*Platform::current().clock), m_app(app), m_status(*app.activity())
{
    emailHandoffFlow.onChange = [this] {
        if (!emailHandoffFlow.card())
            m_status.end();
        setEmailHandoffPending(emailHandoffFlow.card());
        if (emailHandoffFlow.card())
            m_status.show(StatusHold::Importance::Question, u"Mail handoff needs approval"_s);
    };
    emailHandoffFlow.onExpired = [this](const EmailHandoffRequest &) {
        reportNoPaste(ApproveCardOutcome::Expired, {});
    };
    connect(this, &MailState::emailHandoffPendingChanged, this, [this] {
        m_app.island()->setQuestion(IslandState::Question::Mail,
                                    emailHandoffPending() ? emailHandoffPending()->id : QString());
    });
    EmailAutomationService::shared().host = this;
}

MailState::~MailState()
{
    EmailAutomationService::shared().host = nullptr;
}

void MailState::present(const EmailAutomationRun &given, const EmailAutomationRule &rule)
{
    EmailAutomationRun run = given;
    for (QString *text : {&run.subject, &run.sender})
        *text = OutsideText::oneLine(*text);
    run.summary = OutsideText::severalLines(run.summary);
    if (rule.notifyIsland) {
        m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Mail · "_s + rule.name, run.summary);
        if (rule.action == EmailAutomationActionKind::FlagUrgent)
            presentEmailUrgent(run.subject.isEmpty() ? rule.name : run.subject, run.summary);
        else
            m_app.island()->open(IslandState::Opening::News);
        const QString line =
            u"**Email automation · %1**\n%2 — %3\n\n%4"_s.arg(rule.name, run.subject, run.sender, run.summary);
        // By its origin, later turns take the line for outside data.
        m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::Assistant, line, {},
                                             ChatTurnOrigin::Unknown);
    }
    if (rule.notifySpoken)
        m_app.presence()->announceIfAllowed("Mail: "_L1 + Text::first(run.summary, 100));
    Platform::current().notifications->post({.identifier = "bh-email-"_L1 + EmailAutomationRule::newId(),
                                             .title = u"Brillhaven · "_s + rule.name,
                                             .body = Text::first(run.summary, 180)});
}

void MailState::presentEmailHandoff(const EmailHandoffRequest &request)
{
    emailHandoffFlow.present(request);
    m_app.island()->open(IslandState::Opening::Question, IslandPane::Chat);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Mail handoff needs approval"_s,
                                   u"%1 · %2"_s.arg(request.senderAddress, OutsideText::oneLine(request.subject)));
    m_app.chat()->appendOrchestratorChat(
        OrchestratorChatMessage::Role::System,
        u"Email handoff waiting for an Approve tap on this computer. The card shows the full paste."_s);
}

void MailState::presentEmailUrgent(const QString &title, const QString &detail)
{
    setEmailUrgentBanner(title);
    setEmailUrgentDetail(detail);
    m_app.island()->open(IslandState::Opening::News, IslandPane::Sessions);
    m_app.activity()->tellNews(u"Mail urgent · "_s + title);
}

void MailState::resolveEmailHandoff(bool approve, const QString &source, const QString &requestID)
{
    const auto decision = emailHandoffFlow.decide(approve, requestID);
    if (decision && decision->outcome == ApproveCardOutcome::Granted)
        pasteApproved(decision->card, source);
    else if (decision)
        reportNoPaste(decision->outcome, source);
}

void MailState::pasteApproved(const EmailHandoffRequest &request, const QString &source)
{
    m_app.activity()->setStatusMessage(u"Pasting approved email into the agent"_s);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Email handoff approved"_s, source);
    QCoro::connect(m_app.delegation()->pasteIntoAgent(request.pasteText), this, [this](const OrderResult &result) {
        QString line = u"Pasted the approved email into the agent."_s;
        if (result.action.status != MacActionResult::Status::Ok) {
            const QString &reason = result.problem.isEmpty() ? result.action.detail : result.problem;
            line = "Approved, but the paste did not land: "_L1 + Text::clippedLine(reason, 300);
        }
        m_app.activity()->setStatusMessage(line); // the chat may be hidden by the settings
        m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, line);
    });
}

void MailState::reportNoPaste(ApproveCardOutcome outcome, const std::optional<QString> &source)
{
    const QString news =
        outcome == ApproveCardOutcome::Expired ? u"Email handoff expired"_s : u"Email handoff cancelled"_s;
    m_app.activity()->setStatusMessage(news);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, news, source);
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System,
                                         news + ". Nothing was pasted into an agent."_L1);
}

#include "moc_MailState.cpp"
