/*
 * Drives the frame around the settings pages: the selected tab, its titles, the open folds and the
 * short status of brain and speech. `SettingsUIState` holds the selection; its `tabSelected` leads
 * to `followSelection`, which takes over the tab, opens the fold asked for, and only then asks the
 * view to scroll. The speech status comes from `m_speech`, or from the OpenAI key while the voice
 * tab uses the realtime backend. Opening the settings also starts a delayed probe of the brain.
 */
#include "App/Settings/SettingsPaneChrome.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/CompanionViews.h"
#include "App/Island/IslandState.h"
#include "App/Presentation/PresentationState.h"
#include "App/Island/SettingsUIState.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// No request goes out if the user closes the settings at once.
static void refreshBrainSoon(AppState &app)
{
    // The timer hangs on the app and not on the page, so it may fire after the settings have
    // closed and has to check that first.
    Platform::current().clock->after(600ms, &app, [&app] {
        if (!app.island()->showSettings())
            return;
        BrainState *brain = app.brain();
        // The sign-in status and the model list are asked for once the probe has ended.
        QCoro::connect(brain->probeBrain(), brain, [brain] {
            brain->refreshOpenAIAuthStatus();
            brain->refreshProviderModelList();
        });
    });
}

// The connections are made before `prepareOnOpen`, so a selection announced during that call would
// not be missed.
SettingsPaneChrome::SettingsPaneChrome(AppState &app) : SettingsPage(app), m_tab(SettingsUIState::shared().tabRaw())
{
    follow(app.brain(), &BrainState::llmModelSlugChanged, &BrainState::llmHealthyChanged);
    follow(app.brain()->openAIKey(), &KeyField::isOKChanged);
    follow(app.presentation(), &PresentationState::voiceBackendChanged);
    follow(&m_speech, &SpeechEngineStatus::isReadyChanged);
    // The speech engine may depend on this key, so its readiness is looked up again and not just
    // shown again.
    connect(app.brain()->openAIKey(), &KeyField::isOKChanged, this, &SettingsPaneChrome::refreshSpeechStatus);
    connect(&SettingsUIState::shared(), &SettingsUIState::tabSelected, this, &SettingsPaneChrome::followSelection);

    SettingsUIState::shared().prepareOnOpen();
    openRevealedFold();
    refreshSpeechStatus();
    refreshBrainSoon(app);
}

QList<SettingsTab> SettingsPaneChrome::tabs() const
{
    return SettingsProductSurface::allTabs();
}

QString SettingsPaneChrome::appVersionLabel() const
{
    const QString version = Platform::current().bundle.version.trimmed();
    // A version that is missing or blank gives way to a fixed label.
    return version.isEmpty() ? u"0.3.0"_s : version;
}

QString SettingsPaneChrome::tab() const
{
    return m_tab;
}

QString SettingsPaneChrome::title() const
{
    return SettingsProductSurface::tab(m_tab).title;
}

QString SettingsPaneChrome::subtitle() const
{
    return SettingsProductSurface::tab(m_tab).subtitle;
}

QString SettingsPaneChrome::shortBrain() const
{
    const QString label = m_app.brain()->modelLabel();
    // Without a model name the label tells just the health: "Brain" if healthy, else "Brain?".
    if (label.isEmpty())
        return m_app.brain()->llmHealthy() ? u"Brain"_s : u"Brain?"_s;
    // Only the part after the last slash is kept: "vendor/model-a" becomes "model-a". A name
    // without a slash stays whole before the clipping.
    return Text::clipped(label.section(u'/', -1), 20, 18);
}

bool SettingsPaneChrome::showsSpeechStatus() const
{
    return m_tab == "voice"_L1 || m_tab == "type"_L1;
}

// True on the voice tab alone. The type tab shows the dictation engine even if the realtime
// backend is chosen.
bool SettingsPaneChrome::isTalkRealtime() const
{
    return m_tab == "voice"_L1
        && m_app.presentation()->voiceBackend() == BrillhavenSettings::VoiceBackend::OpenaiRealtime;
}

bool SettingsPaneChrome::sttReady() const
{
    return isTalkRealtime() ? m_app.brain()->openAIKey()->isOK() : m_speech.isReady();
}

QString SettingsPaneChrome::sttStatusLabel() const
{
    return isTalkRealtime() ? u"Realtime"_s : SpeechEngineStatus::label();
}

void SettingsPaneChrome::refreshSpeechStatus()
{
    // Other tabs don't show the status, so they cost no check; `followSelection` calls this again
    // when the tab changes.
    if (showsSpeechStatus())
        m_speech.refresh();
}

QString SettingsPaneChrome::revealedAnchor() const
{
    const auto &section = SettingsUIState::shared().foldedSection();
    // A section "x" gives the anchor "settings-x"; no section gives an empty string, which callers
    // take as nothing to reveal.
    return section ? "settings-"_L1 + *section : QString();
}

void SettingsPaneChrome::toggleFold(const QString &anchor)
{
    QStringList open = openFolds();
    // `removeOne` tells whether the anchor was there: if so, the fold is now closed, else it is
    // added and opens.
    if (!open.removeOne(anchor))
        open << anchor;
    setOpenFolds(open);
}

void SettingsPaneChrome::quit()
{
    m_app.island()->closeSettings();
    // Sent by the shared state, since this object lives only as long as the settings are shown.
    Q_EMIT SettingsUIState::shared().quitChosen();
}

void SettingsPaneChrome::followSelection()
{
    // Keeps the former tab for the comparison at the end, as the same tab may be selected again,
    // for instance to reveal another section.
    const QString former = std::exchange(m_tab, SettingsUIState::shared().tabRaw());
    // Has to come before `revealRequested`: the view scrolls to a section whose fold must be open
    // by then.
    openRevealedFold();
    refreshSpeechStatus();
    Q_EMIT changed();
    if (!revealedAnchor().isEmpty())
        Q_EMIT revealRequested();

    if (m_tab != "companion"_L1)
        return;
    Clock &clock = *Platform::current().clock;
    // With a delay of 0 ms the call waits for the event loop, so the view can first react to
    // `changed`.
    clock.after(0ms, this, [this] { warmUpCompanion(); });
    // The preview of a new tab may not be there for the first call.
    if (former != m_tab)
        clock.after(120ms, this, [this] { warmUpCompanion(); });
}

/// A section without a fold may be listed too: nothing reads its name there.
void SettingsPaneChrome::openRevealedFold()
{
    // The test for an open fold is needed because `toggleFold` would close it.
    if (const QString anchor = revealedAnchor(); !anchor.isEmpty() && !openFolds().contains(anchor))
        toggleFold(anchor);
}

// Warms up the avatars first, then wakes the slot of the settings and sends it the last state
// again. It may run twice for one selection.
void SettingsPaneChrome::warmUpCompanion()
{
    using enum AvatarSlot;
    CompanionViews &views = m_app.companion()->views();
    views.prewarmAvatars();
    views.wakeSlot(Settings);
    views.republishLastStateFor(Settings);
    views.wakeSlot(Hud);
}

#include "moc_SettingsPaneChrome.cpp"
