/*
 * Passes state, speech, gaze and emotions on to the pages as scripts. The methods differ in whom
 * they reach: one slot, the pages that aren't frozen, or only those of them in a visible window.
 * The last state is stored in the entry even for a frozen page, so that it can be sent later,
 * after a load or when the page is shown. Waking and state are repeated after short delays through
 * the clock, and each repeat checks again who may receive it.
 */
#include "Companion/Avatars/AvatarWebViewPool.h"

#include "Companion/Avatars/AvatarScripts.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

void AvatarWebViewPool::sendToRunning(const QString &script)
{
    for (const auto &[slot, entry] : m_entries) {
        if (!entry.freeze)
            entry.page->evaluate(script);
    }
}

void AvatarWebViewPool::sendToVisible(const QString &script)
{
    for (const auto &[slot, entry] : m_entries) {
        if (!entry.freeze && entry.page->isInVisibleWindow())
            entry.page->evaluate(script);
    }
}

// Only stores the state and sends nothing to the page.
void AvatarWebViewPool::markStateJSON(const QString &json, Slot slot)
{
    Entry *marked = entry(slot);
    if (!marked)
        return;
    const QString former = std::exchange(marked->lastStateJSON, json);
    const bool hasGivenUp = marked->phase.kind == AvatarSlotPhase::Kind::GaveUp;
    // Only the model is compared, so a new status or event doesn't restart a page that was given
    // up.
    if (hasGivenUp && AvatarReloadPolicy::intern(former) != AvatarReloadPolicy::intern(json)) {
        marked->phase = {}; // another model is worth another try
        loadPage(*marked->page);
        Q_EMIT pagesChanged();
    }
}

void AvatarWebViewPool::forceSetStateJSON(const QString &json, Slot slot)
{
    Entry *forced = entry(slot);
    if (!forced)
        return;
    forced->lastStateJSON = json;
    // Sends the state as it is at that moment: a repeat must not bring back one that was replaced meanwhile.
    const auto sendState = [this, slot] {
        // Looked up anew on each run, since the slot may have been frozen since the last one. A
        // frozen page gets nothing, but its state stays stored.
        if (const Entry *shown = running(slot)) {
            shown->page->evaluate(AvatarScripts::wake());
            shown->page->evaluate(AvatarScripts::setState(shown->lastStateJSON));
        }
    };
    sendState();
    // Both delays count from now, so the state goes out at 0, 50 and 200 ms.
    for (const auto delay : {50ms, 200ms})
        m_clock.after(delay, forced->page.get(), sendState);
}

void AvatarWebViewPool::republishLastState(Slot slot)
{
    if (const Entry *known = entry(slot); known && !known->lastStateJSON.isEmpty())
        forceSetStateJSON(known->lastStateJSON, slot);
    else
        wakeSlot(slot);
}

void AvatarWebViewPool::wakeSlot(Slot slot)
{
    const Entry *woken = running(slot);
    if (!woken)
        return;
    const QRectF frame = woken->page->frame();
    const bool isCard = slot == Slot::Portrait || slot == Slot::Settings;
    // A card of 148 by 60 has a least side of 60, below 80, and isn't woken. The other two slots
    // are woken at any size.
    if (isCard && std::min(frame.width(), frame.height()) < AvatarPage::leastCardSide)
        return;
    send(slot, AvatarScripts::wake());
    m_clock.after(80ms, woken->page.get(), [this, slot] {
        if (running(slot))
            send(slot, AvatarScripts::wake());
    });
}

void AvatarWebViewPool::wakeVisibleSlots()
{
    if (m_entries.empty())
        return;
    sendToVisible(AvatarScripts::wake());
    m_clock.after(120ms, this, [this] { sendToVisible(AvatarScripts::wake()); });
}

/// A page that nobody can see stays frozen; its host wakes it when it is shown.
void AvatarWebViewPool::pinAndWakePortrait()
{
    prewarm();
    const Entry *portrait = entry(Slot::Portrait);
    if (!portrait)
        return;
    // Restores the full card size but keeps the position. This must precede the waking below,
    // which skips a card that is too small.
    portrait->page->setFrame({portrait->page->frame().topLeft(), AvatarPage::cardSize});
    // The reasons are lifted before the state is sent, because a frozen slot would be passed over.
    // MotionGhost or ThrowSlide, if set, still hold the page.
    if (portrait->page->isInVisibleWindow())
        setFreeze(AvatarFreezeReason::Hidden | AvatarFreezeReason::Parked, false, Slot::Portrait);
    republishLastState(Slot::Portrait);
    wakeSlot(Slot::Portrait);
}

void AvatarWebViewPool::pushLipSync(float level)
{
    // Levels end up between 0 and 1: 1.7 gives 1, and a negative level or NaN fails the comparison
    // and gives 0.
    sendToRunning(AvatarScripts::setLipSync(level > 0 ? std::min(level, 1.0F) : 0));
}

void AvatarWebViewPool::pushSpeechVisemes(const QString &text, double durationSec)
{
    sendToRunning(AvatarScripts::speakVisemes(text, durationSec));
}

void AvatarWebViewPool::clearSpeechVisemes()
{
    // Frozen pages are included, unlike when speech is pushed: one that was frozen after the
    // speech began must be cleared too.
    for (const auto &[slot, entry] : m_entries)
        entry.page->evaluate(AvatarScripts::clearVisemes());
}

void AvatarWebViewPool::pushLook(double nx, double ny)
{
    sendToVisible(AvatarScripts::setLook(nx, ny));
}

void AvatarWebViewPool::lockLookToUser(Clock::Duration time)
{
    for (const Slot slot : {Slot::Hud, Slot::Compact, Slot::Portrait}) {
        const Entry *shown = entry(slot);
        // Tests the phase and the window instead of the freeze, so a page that is still loading or
        // was given up is left out.
        if (shown && shown->phase.kind == AvatarSlotPhase::Kind::Ready && shown->page->isInVisibleWindow())
            shown->page->evaluate(AvatarScripts::lockLookToUser(time.count()));
    }
}

void AvatarWebViewPool::pushEmotion(const QString &name, int holdMs, Slot slot)
{
    // With "happy" and 1500, the gaze is locked for 1500 ms and the emotion held for the same
    // time. Names other than these two leave the gaze alone.
    if (name == "happy"_L1)
        send(slot, AvatarScripts::lockLookToUser(holdMs));
    else if (name == "neutral"_L1)
        send(slot, AvatarScripts::unlockLook());
    send(slot, AvatarScripts::setEmotion(name, holdMs));
}

void AvatarWebViewPool::playAnim(const QString &name, Slot slot)
{
    send(slot, AvatarScripts::playAnim(name));
}
