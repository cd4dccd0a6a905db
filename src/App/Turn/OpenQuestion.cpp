/*
 * Carries one question between the code that looks for its answer and the chat turns that show it.
 * answer() queues what was found, and next() hands it to the turn that has lent its line, so
 * either side may come first. confirm() puts a card in between: it queues the card's question as
 * an answer that is not the last, then waits until the card is settled. stop() ends these waits
 * through the one stop token. The coroutines and the card's callback hold a shared_ptr to the
 * question, so it must be owned by one.
 */
#include "App/Turn/OpenQuestion.h"

#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/Text.h"
#include "Tools/BrainTool.h"
#include "Voice/Talk/VoiceThreadPolicy.h"

using RivuderoToolLoop::Consent;

constexpr qsizetype mostToolsListed = 6;

OpenQuestion::OpenQuestion(ChatState &chat, TurnRequest request) : request(std::move(request)), m_chat(&chat) {}

void OpenQuestion::stop()
{
    if (isStopped())
        return;
    // Stop callbacks run within request_stop() and may drop the last other owner. This pointer
    // keeps the object alive for the lines after it.
    const std::shared_ptr<OpenQuestion> self = shared_from_this();
    m_stop.request_stop();
    if (!m_chat)
        return;
    m_chat->confirmFlow()->withdraw(m_card);
    // The list is emptied before the chat is told, so a change can't be told twice if the telling
    // leads back here.
    for (const QString &change : std::exchange(m_changes, {}))
        m_chat->tellDoneAllTheSame(change);
}

QCoro::Task<OpenQuestion::Next> OpenQuestion::next(QUuid line, std::stop_token turn)
{
    const std::shared_ptr<OpenQuestion> self = shared_from_this();
    m_line = line;
    m_isShown = true;
    m_shown.fulfil(true);
    m_chat->setLastToolsUsed(toolsUsed());
    // If `turn` has been stopped already, the callback runs right here: the loop is skipped and an
    // empty, last Next goes back.
    const std::stop_callback end(turn, [self] { self->stop(); });
    while (m_answers.isEmpty() && !isStopped()) {
        m_answered = {};
        co_await m_answered.wait(token());
    }
    m_isShown = false;
    m_shown = {};
    co_return isStopped() ? Next() : m_answers.takeFirst();
}

void OpenQuestion::answer(const Next &next)
{
    if (isStopped())
        return;
    // After a last answer isAtWork() is false, and needsTurn() holds only until the queue has been
    // taken. m_changes is cleared because this answer accounts for them; stop() would otherwise
    // tell them again.
    m_isOver = next.isLast;
    m_changes.clear();
    m_answers << next;
    m_answered.fulfil(true);
    m_chat->turns().goOn();
}

void OpenQuestion::showProgress(const QString &status) const
{
    if (m_isShown && !isStopped())
        m_chat->showProgress(status);
}

QStringList OpenQuestion::toolsUsed() const
{
    // last() must not be asked for more than there is, hence the minimum: of 8 tools the third to
    // the eighth are given, of 2 both.
    return m_toolsUsed.last(std::min(m_toolsUsed.size(), mostToolsListed));
}

bool OpenQuestion::mayHaveReachedAgent() const
{
    return std::ranges::any_of(m_toolsUsed, [](const QString &tool) {
        return BrainTools::inWindow(tool) != BrainTool::InWindow::Nothing
            || Text::isAmong(tool,
                             {u"continue_session", u"run_agent_task", u"open_agent", u"open_grok", u"open_terminal",
                              u"bash", u"desktop_task"});
    });
}

void OpenQuestion::noteTool(const QString &tool)
{
    // A tool used again keeps its first place, so it does not move up among the latest.
    if (isStopped() || m_toolsUsed.contains(tool))
        return;
    m_toolsUsed << tool;
    if (m_isShown)
        m_chat->setLastToolsUsed(toolsUsed());
}

void OpenQuestion::noteChange(const QString &change)
{
    if (!m_chat)
        return;
    if (isStopped()) // the stop came too late for this change
        return m_chat->tellDoneAllTheSame(change);
    m_changes << change;
    m_chat->noteOn(m_line, VoiceThreadPolicy::noteOnWork.toString() + change);
}

void OpenQuestion::noteLook(const QString &look)
{
    if (m_chat && !isStopped())
        m_chat->noteOn(m_line, VoiceThreadPolicy::noteOnWork.toString() + look);
}

QCoro::Task<Consent> OpenQuestion::confirm(QList<PendingInvocation> calls, TurnAnswer soFar)
{
    const std::shared_ptr<OpenQuestion> self = shared_from_this();
    IslandConfirmFlow &cards = *m_chat->confirmFlow();
    if (cards.asksAlready(calls))
        co_return Consent::Waits;

    const Pending<Consent> consent;
    m_card = cards.askAboutCalls(calls, [self, consent](ApproveCardOutcome outcome, const QString &) {
        using enum ApproveCardOutcome;
        // With m_card empty the question is at work again, so needsTurn() is true when goOn() is
        // called below. An outcome other than Granted or Cancelled stops the whole question;
        // Cancelled merely answers No, and the asker goes on.
        self->m_card.clear();
        if (outcome != Granted && outcome != Cancelled)
            return self->stop();
        consent.fulfil(outcome == Granted ? Consent::Yes : Consent::No);
        self->m_chat->turns().goOn();
    });
    soFar.question = PendingInvocation::question(calls);
    answer({soFar, false});
    const auto answered = co_await consent.wait(token());
    co_return isStopped() ? Consent::None : answered.value_or(Consent::None);
}

QCoro::Task<> OpenQuestion::untilShown()
{
    const std::shared_ptr<OpenQuestion> self = shared_from_this();
    // next() replaces m_shown when its turn lets go of the line, so m_isShown is looked at again
    // after each wait.
    while (!m_isShown && !isStopped())
        co_await m_shown.wait(token());
}
