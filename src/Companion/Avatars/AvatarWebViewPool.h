#pragma once

#include "Companion/Avatars/AvatarPage.h"
#include "Companion/Avatars/AvatarSlot.h"
#include "Companion/Avatars/AvatarSlotPhase.h"

#include <functional>
#include <map>
#include <memory>

/// One long-lived page of the 3D avatar for each place that shows it. There are none while another style is chosen;
/// calls for a slot without a page then do nothing.
class AvatarWebViewPool : public QObject
{
    Q_OBJECT

public:
    using Slot = AvatarSlot;
    /// Returns null if there is no web engine.
    using PageMaker = std::function<std::unique_ptr<AvatarPage>()>;

    AvatarWebViewPool();
    static AvatarWebViewPool &shared();

    /// No page is made without a maker, and all pages end when the maker is replaced.
    void setPageMaker(PageMaker maker);
    /// Pages have become possible, or have come or gone, or `needsStill` or `isBlank` has changed.
    Q_SIGNAL void pagesChanged();
    /// The imported model of that id keeps crashing its page.
    Q_SIGNAL void unusableModel(const QString &id);

    void prewarm();
    void reloadForCurrentStyle();
    /// The slot's page, which is made and begins to load at the first request.
    AvatarPage *webView(Slot slot);
    bool hasPage(Slot slot) const { return m_entries.contains(slot); }
    /// Whether the slot will show no face, so that the still picture stands in.
    bool needsStill(Slot slot) const;
    /// Whether the slot's page has drawn nothing yet, or has been reloaded.
    bool isBlank(Slot slot) const;
    void forceReleaseHUD() { park(Slot::Hud); }
    void park(Slot slot);

    void setFreeze(AvatarFreezeReasons reasons, bool isFrozen, Slot slot);
    bool settingsPreviewMounted() const { return m_settingsPreviewMounted; }
    void setSettingsPreviewMounted(bool isMounted);

    void markStateJSON(const QString &json, Slot slot);
    void forceSetStateJSON(const QString &json, Slot slot);
    void republishLastState(Slot slot);
    void wakeSlot(Slot slot);
    void wakeVisibleSlots();
    void pinAndWakePortrait();

    void pushLipSync(float level);
    void pushSpeechVisemes(const QString &text, double durationSec);
    void clearSpeechVisemes();
    void pushLook(double nx, double ny);
    void lockLookToUser(Clock::Duration time);
    /// "happy" also turns the face to the user for that time, "neutral" frees its gaze.
    void pushEmotion(const QString &name, int holdMs, Slot slot);
    void playAnim(const QString &name, Slot slot);

private:
    struct Entry
    {
        std::unique_ptr<AvatarPage> page;
        AvatarSlotPhase phase;
        bool isBlank = true;
        QString lastStateJSON;
        AvatarFreezeReasons freeze = AvatarFreezeReason::Hidden | AvatarFreezeReason::Parked;
    };

    Entry *entry(Slot slot);
    Entry *running(Slot slot);
    void send(Slot slot, const QString &script);
    void sendToRunning(const QString &script);
    void sendToVisible(const QString &script);
    void tearDown();

    void listenTo(AvatarPage &page, Slot slot);
    void loadPage(AvatarPage &page);
    void didFinish(Slot slot);
    void recover(Slot slot, QStringView reason);
    void replaceModelInStoredState(const QString &old, const QString &model);

    Clock &m_clock;
    PageMaker m_makePage;
    std::map<Slot, Entry> m_entries;
    std::optional<QString> m_pageFolder;
    bool m_cannotDraw = false;
    bool m_settingsPreviewMounted = false;
};
