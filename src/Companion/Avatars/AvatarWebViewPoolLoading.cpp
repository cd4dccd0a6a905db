/*
 * Starts the loads of the pages and reacts to how they end. listenTo ties each page's signals to
 * its slot: a finished load goes to didFinish, which brings the fresh page up to the stored state,
 * and a failure or a lost process goes to recover, which lets AvatarSlotPhase choose between
 * reloading, a built-in model and giving up. If a page can't draw, all pages are removed.
 */
#include "Companion/Avatars/AvatarWebViewPool.h"

#include "Companion/Avatars/AvatarAssets.h"
#include "Companion/Avatars/AvatarScripts.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/Avatars/AvatarModelCatalog.h"

using namespace Qt::StringLiterals;

constexpr auto missingPage = "<!doctype html><html><body style='background:transparent;color:#8cf;font:12px "
                             "sans-serif;display:grid;place-items:center;height:100vh'>Avatar missing</body></html>"_L1;

void AvatarWebViewPool::listenTo(AvatarPage &page, Slot slot)
{
    connect(&page, &AvatarPage::finished, this, [this, slot] { didFinish(slot); });
    connect(&page, &AvatarPage::drewFace, this, [this, slot] {
        // Only the first drawing after a load changes anything; for later ones the flag is already
        // false and no signal is sent.
        if (Entry *drawn = entry(slot); drawn && std::exchange(drawn->isBlank, false))
            Q_EMIT pagesChanged();
    });
    connect(&page, &AvatarPage::failed, this, [this, slot](const QString &description) {
        log("[Avatar] navigation failed: "_L1 + description);
        recover(slot, u"did-fail");
    });
    connect(&page, &AvatarPage::terminated, this, [this, slot] {
        log(u"[Avatar] WebContent process terminated — reloading");
        recover(slot, u"process-terminated");
    });
    connect(&page, &AvatarPage::cannotDraw, this, [this] {
        // Several pages may report this, but one removal is enough.
        if (std::exchange(m_cannotDraw, true))
            return;
        log(u"[Avatar] no WebGL: showing the still picture");
        // later, since the page that is to be deleted has sent this signal
        m_clock.after({}, this, [this] { tearDown(); });
    });
}

void AvatarWebViewPool::loadPage(AvatarPage &page)
{
    // A folder that was found is kept for all later loads; if none was found, the next load
    // searches again.
    if (!m_pageFolder)
        m_pageFolder = AvatarAssets::webDirectory(Platform::current().bundle);
    if (!m_pageFolder) {
        log(u"[Avatar] ERROR: AvatarWeb/index.html not found in package");
        page.loadHtml(missingPage);
        return;
    }
    log(u"[Avatar] loading VRM via brillhaven-avatar:// → "_s + *m_pageFolder);
    page.load(*m_pageFolder);
}

void AvatarWebViewPool::didFinish(Slot slot)
{
    Entry *loaded = entry(slot);
    if (!loaded)
        return;
    // Must be read before the phase changes: finished() turns GaveUp into Ready, and the hosts
    // have to hear that the still picture is no longer needed.
    const bool neededStill = needsStill(slot);
    loaded->phase = loaded->phase.finished(m_clock.elapsed());
    if (slot == Slot::Portrait)
        send(slot, AvatarScripts::preloadModels());
    if (!loaded->lastStateJSON.isEmpty())
        send(slot, AvatarScripts::pendingState(loaded->lastStateJSON));
    // A freshly loaded page doesn't know whether its slot is frozen, so it is told in either case.
    // wakeSlot then passes over a frozen one.
    send(slot, loaded->freeze ? AvatarScripts::suspend() : AvatarScripts::resume());
    wakeSlot(slot);
    if (neededStill)
        Q_EMIT pagesChanged();
}

void AvatarWebViewPool::recover(Slot slot, QStringView reason)
{
    Entry *broken = entry(slot);
    if (!broken)
        return;
    const QString model = AvatarReloadPolicy::intern(broken->lastStateJSON).value_or(QString());
    // With a built-in model and no load that finished, the first two failures reload, with attempt
    // 1 and then 2, and the third gives up. With an imported model the second failure already
    // leads to the fallback.
    const auto [phase, decision] = broken->phase.failed(m_clock.elapsed(), model);
    // Stored before the signal, so that listeners who ask needsStill or isBlank get the new
    // answer.
    broken->phase = phase;
    broken->isBlank = true;
    Q_EMIT pagesChanged();
    if (decision == AvatarReloadDecision::GiveUp) {
        log(u"[Avatar] giving up reload slot=%1 reason=%2"_s.arg(Cases::rawValue(slot), reason));
        return;
    }
    if (decision == AvatarReloadDecision::Fallback) {
        log(u"[Avatar] imported model keeps crashing slot=%1; using Diduri"_s.arg(Cases::rawValue(slot)));
        // The model is replaced for all slots that show it, and before the load, because didFinish
        // sends the stored state to the page.
        replaceModelInStoredState(model, AvatarModelCatalog::defaultModel);
        Q_EMIT unusableModel(model);
    }
    // Looked up again, since a listener of the signals above may have removed the entries; the
    // earlier pointer would then dangle.
    if (const Entry *kept = entry(slot))
        loadPage(*kept->page);
}

void AvatarWebViewPool::replaceModelInStoredState(const QString &old, const QString &model)
{
    for (auto &[slot, entry] : m_entries) {
        if (AvatarReloadPolicy::intern(entry.lastStateJSON) == old)
            entry.lastStateJSON = AvatarReloadPolicy::replacingIntern(entry.lastStateJSON, model).value_or(QString());
    }
}
