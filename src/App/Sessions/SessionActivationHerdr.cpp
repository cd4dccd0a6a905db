/*
 * Brings Herdr or one of its panes forward for a clicked card. The first method sorts the card and
 * starts a coroutine without waiting for it; the coroutine shows progress, awaits HerdrHost and
 * reports the result unless it was told to stop. Focusing a pane is a step of its own because
 * reopening a saved session uses it too.
 */
#include "App/Sessions/SessionActivation.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Sessions/SessionsState.h"
#include "Sessions/Hosts/HerdrHost.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"

using namespace Qt::StringLiterals;

bool SessionActivation::focusHerdrIfNeeded(const AgentSession &card)
{
    // A card with the host's id but the source "crewhall" is not the host; it may still pass as a
    // pane in the next test.
    if (card.source == "herdr"_L1 || (card.id == HerdrHost::hostCardId && card.source != "crewhall"_L1))
        beginHerdrHostFocus();
    else if (SessionHostAppPolicy::isHerdrSurface(card))
        beginHerdrPaneFocus(card);
    else
        return false;
    // True means that focusing has begun, not that it worked. A failure is reported later by the
    // coroutine.
    return true;
}

QCoro::Task<> SessionActivation::beginHerdrHostFocus()
{
    const std::stop_token stop = m_life.token();
    m_app.activity()->setStatusMessage(u"Focusing Herdr…"_s);
    const MacActionResult result =
        co_await HerdrHost::focusHost(HerdrHost::childrenOfHost(m_app.sessions()->agentSessions()));
    if (stop.stop_requested())
        co_return;
    if (result.status == MacActionResult::Status::Ok)
        report(u"Focused Herdr"_s, u"Focused Herdr"_s, result.detail);
    else
        reportFailure(u"Couldn't focus Herdr — is the server running?"_s, result.detail);
}

// Not a coroutine itself: the activity is pushed at once, and the card is moved into the inner
// task only after its last use here.
QCoro::Task<> SessionActivation::beginHerdrPaneFocus(AgentSession card)
{
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Focus Herdr pane"_s,
                                   card.projectName + u" · "_s + card.id);
    return focusHerdrPane(std::move(card), u"Focused Herdr pane"_s);
}

QCoro::Task<> SessionActivation::focusHerdrPane(AgentSession card, QString activity)
{
    const std::stop_token stop = m_life.token();
    m_app.activity()->setStatusMessage(u"Focusing Herdr · %1…"_s.arg(card.projectName));
    const MacActionResult result = co_await HerdrHost::focus(card);
    if (stop.stop_requested())
        co_return;
    if (result.status == MacActionResult::Status::Ok)
        report(u"Focused Herdr · "_s + card.projectName, activity, result.detail);
    else
        reportFailure(u"Couldn't focus Herdr pane — is the server running?"_s, result.detail);
}
