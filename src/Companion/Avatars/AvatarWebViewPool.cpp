/*
 * Keeps one entry per slot and decides when its page is made, frozen and ended. webView makes a
 * page on the first request, connects its signals and starts the load; setFreeze then collects the
 * reasons for which it must stand still. Other methods find pages through entry or running, which
 * give null for a slot without a page, so early calls do no harm. pagesChanged tells the hosts to
 * ask again.
 */
#include "Companion/Avatars/AvatarWebViewPool.h"

#include "Companion/Avatars/AvatarScripts.h"
#include "Platform/Platform.h"
#include "Settings/AvatarSettings.h"
#include "Settings/CompanionSettings.h"

static bool isChosen()
{
    return BrillhavenSettings::avatarStyle() == BrillhavenSettings::AvatarStyle::Vrm;
}

AvatarWebViewPool::AvatarWebViewPool() : m_clock(*Platform::current().clock) {}

AvatarWebViewPool &AvatarWebViewPool::shared()
{
    return Platform::current().shared<AvatarWebViewPool>();
}

void AvatarWebViewPool::setPageMaker(PageMaker maker)
{
    // The new maker is in place before the pages end, so a listener that asks for a page during
    // pagesChanged gets one from it.
    m_makePage = std::move(maker);
    tearDown();
}

void AvatarWebViewPool::tearDown()
{
    // emptied first, so that code that hears of a page's end finds no entry for it
    std::exchange(m_entries, {}).clear();
    Q_EMIT pagesChanged();
}

/// Makes pages only for faces that are switched on: a page needs as much memory as a small program, and the first one
/// starts the engine.
void AvatarWebViewPool::prewarm()
{
    if (!BrillhavenSettings::showCompanionPortrait())
        return;
    if (BrillhavenSettings::showFloatingVessa())
        webView(Slot::Hud);
    // The result is dropped: asking is enough to make the page. webView itself checks the style.
    webView(Slot::Portrait);
}

void AvatarWebViewPool::reloadForCurrentStyle()
{
    // Existing pages are kept; the signal only tells the hosts that webView may give them a page
    // now.
    if (isChosen())
        Q_EMIT pagesChanged();
    else
        tearDown();
}

AvatarPage *AvatarWebViewPool::webView(Slot slot)
{
    // This comes before the lookup, so a page of a style that is no longer chosen isn't handed out
    // even while its entry still exists.
    if (!m_makePage || m_cannotDraw || !isChosen())
        return nullptr;
    if (const Entry *known = entry(slot))
        return known->page.get();

    std::unique_ptr<AvatarPage> made = m_makePage();
    AvatarPage *page = made.get();
    if (!page) {
        // Remembered for all slots: the maker isn't asked again, and needsStill becomes true
        // everywhere.
        m_cannotDraw = true;
        Q_EMIT pagesChanged();
        return nullptr;
    }
    // The entry must exist before the load begins, because the signal handlers look the page up by
    // its slot.
    m_entries[slot].page = std::move(made);
    page->setFrame({{}, AvatarPage::cardSize});
    listenTo(*page, slot);
    loadPage(*page);
    Q_EMIT pagesChanged();
    return page;
}

bool AvatarWebViewPool::needsStill(Slot slot) const
{
    const auto found = m_entries.find(slot);
    return m_cannotDraw || (found != m_entries.end() && found->second.phase.kind == AvatarSlotPhase::Kind::GaveUp);
}

bool AvatarWebViewPool::isBlank(Slot slot) const
{
    const auto found = m_entries.find(slot);
    // Without a page folder the page shows a text instead of a model. That counts as not blank,
    // though no face was drawn.
    const bool saysItIsMissing = !m_pageFolder;
    return found == m_entries.end() || (found->second.isBlank && !saysItIsMissing);
}

void AvatarWebViewPool::park(Slot slot)
{
    if (const Entry *parked = entry(slot))
        parked->page->setHost(nullptr);
    setFreeze(AvatarFreezeReason::Parked, true, slot);
}

void AvatarWebViewPool::setFreeze(AvatarFreezeReasons reasons, bool isFrozen, Slot slot)
{
    Entry *changed = entry(slot);
    if (!changed)
        return;
    const bool wasRunning = !changed->freeze;
    // A new page starts with Hidden and Parked, 1 | 4 = 5. Lifting Hidden leaves 4, so nothing is
    // sent; lifting Parked too leaves 0, and the page is resumed. Only a change between none and
    // some reasons sends a script.
    changed->freeze = isFrozen ? changed->freeze | reasons : changed->freeze & ~reasons;
    if (wasRunning != !changed->freeze)
        send(slot, wasRunning ? AvatarScripts::suspend() : AvatarScripts::resume());
}

void AvatarWebViewPool::setSettingsPreviewMounted(bool isMounted)
{
    // Only the change from mounted to unmounted goes on; mounting or a repeated value is just
    // stored.
    if (std::exchange(m_settingsPreviewMounted, isMounted) == isMounted || isMounted)
        return;
    setFreeze(AvatarFreezeReason::Hidden, true, Slot::Settings);
    send(Slot::Settings, AvatarScripts::dropUserModels());
}

AvatarWebViewPool::Entry *AvatarWebViewPool::entry(Slot slot)
{
    const auto found = m_entries.find(slot);
    return found == m_entries.end() ? nullptr : &found->second;
}

AvatarWebViewPool::Entry *AvatarWebViewPool::running(Slot slot)
{
    Entry *found = entry(slot);
    return found && !found->freeze ? found : nullptr;
}

void AvatarWebViewPool::send(Slot slot, const QString &script)
{
    if (const Entry *found = entry(slot))
        found->page->evaluate(script);
}

#include "moc_AvatarWebViewPool.cpp"
