/*
 * Backs the settings page for program-wide matters by reading live state and shared settings on
 * demand, and passing the user's choices on to whatever owns them. Lists go out as rows whose
 * position or id comes back in the matching select or switch method, so both directions must use
 * the same tables. The constructor subscribes to the sources before it refreshes the accessibility
 * state and loads the voice profile, so changes announced by those calls reach the page. Setup and
 * voice recording are handed to the setup wizard and its coordinator.
 */
#include "App/Settings/SystemPage.h"

#include "App/AppState.h"
#include "App/SetupWizard.h"
#include "App/Presentation/PresentationState.h"
#include "App/Quotas/QuotaState.h"
#include "Desktop/AccessibilitySwitch.h"
#include "Island/IslandTextSizeStep.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Settings/HotkeySettings.h"
#include "Settings/IslandSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Enrollment/VoiceEnrollmentService.h"

using namespace Qt::StringLiterals;

using namespace BrillhavenSettings;

namespace {

// One row of the watch list. It points at the stored setting, so the same entry serves for
// reading, enabling and writing.
struct Watch
{
    const TruthSetting *setting;
    QStringView label;
    QStringView footnote = {};
    const TruthSetting *needs = nullptr; ///< beside the switch for all of them
};

// The order here is the order on screen, and switchWatch finds its setting by the same index.
constexpr std::array watchTable{
    Watch{&sessionWatchesEnabled, u"Enable watches"},
    Watch{&sessionWatchCI, u"CI failed / passed"},
    Watch{&sessionWatchAgentWaits, u"Agent waiting on you"},
    Watch{&sessionWatchWaitNotifications, u"Notify when an agent is waiting",
          u"Desktop notification, one per wait. Clicking it opens that session card.", &sessionWatchAgentWaits},
    Watch{&sessionWatchStuckRunning, u"Stuck running (>25m silent)"},
    Watch{&sessionWatchVoice, u"Speak watch alerts (rate-limited)"},
    Watch{&autoExpandOnNotifications, u"Auto-expand on watch alerts",
          u"When off, hover the island to peek; alerts stay in the activity feed."},
};

// Shared by quotaMeters and switchQuotaMeter, which both rely on this order.
constexpr std::array meteredProviders{QuotaProvider::Grok, QuotaProvider::Cursor, QuotaProvider::Codex,
                                      QuotaProvider::Claude};

} // namespace

static VoiceEnrollmentService &enrollment()
{
    return VoiceEnrollmentService::shared();
}

SystemPage::SystemPage(AppState &app) : SettingsPage(app)
{
    follow(&enrollment(), &VoiceEnrollmentService::profileChanged);
    follow(app.presentation(), &PresentationState::uiTextScaleChanged, &PresentationState::resourceMonitorStyleChanged);
    follow(app.quotas(), &QuotaState::quotaMonitorRevisionChanged);
    AccessibilitySwitch &accessibility = AccessibilitySwitch::shared();
    follow(&accessibility, &AccessibilitySwitch::changed);
    // The user may have changed the permission in another program meanwhile, so it is read again
    // when the application becomes active.
    connect(Platform::current().applications.get(), &Applications::becameActive, this,
            [&accessibility] { accessibility.refresh(); });
    accessibility.refresh();
    enrollment().load();
}

QString SystemPage::voiceProfileLine() const
{
    // No samples gives "No samples yet."; one in an unfinished profile gives "1 sample · add more
    // in setup"; four in a ready one give "4 samples · ready".
    if (!hasVoiceSamples())
        return u"No samples yet."_s;
    const qsizetype count = enrollment().profile().samples.size();
    return (count == 1 ? u"1 sample"_s : u"%1 samples"_s.arg(count))
        + (isVoiceProfileReady() ? u" · ready"_s : u" · add more in setup"_s);
}

bool SystemPage::hasVoiceSamples() const
{
    return !enrollment().profile().samples.isEmpty();
}

bool SystemPage::isVoiceProfileReady() const
{
    return enrollment().profile().isReady();
}

QList<SettingsChoice> SystemPage::textSizes() const
{
    QList<SettingsChoice> rows;
    for (const IslandTextSizeStep &step : IslandTextSizeStep::allCases)
        rows << SettingsChoice{step.rawValue.toString(), step.title.toString(), step.percentLabel.toString()};
    return rows;
}

QString SystemPage::textSize() const
{
    // The stored scale may lie between two steps, so the nearest one is shown as selected.
    return IslandTextSizeStep::nearest(m_app.presentation()->uiTextScale()).rawValue.toString();
}

QString SystemPage::sampleLine() const
{
    return u"Sample: %1 type · %2 talk"_s.arg(loadHotkey(Hotkey::Type).label, loadHotkey(Hotkey::Talk).label);
}

QList<SettingsChoice> SystemPage::monitorStyles() const
{
    using enum ResourceMonitorStyle;
    const auto row = [](ResourceMonitorStyle style, const QString &detail) {
        return SettingsChoice{Cases::rawValue(style), Cases::label(style), detail};
    };
    return {row(Pills, u"CPU RAM SSD as % — hover for used/total"_s), row(Plain, u"Same percents"_s),
            row(Meters, u"Tiny bar plus used/total"_s), row(Off, u"Hide CPU · RAM · disk"_s)};
}

QString SystemPage::monitorStyle() const
{
    return Cases::rawValue(m_app.presentation()->resourceMonitorStyle());
}

QList<SwitchRow> SystemPage::quotaMeters() const
{
    // The setting names the hidden providers, so a provider missing from it counts as switched on.
    const std::set<QuotaProvider> hidden = hiddenQuotaProviders();
    QList<SwitchRow> rows;
    for (const QuotaProvider provider : meteredProviders)
        rows << SwitchRow{QuotaProviders::displayName(provider), {}, !hidden.contains(provider)};
    return rows;
}

QList<SwitchRow> SystemPage::watches() const
{
    QList<SwitchRow> rows;
    for (const Watch &watch : watchTable) {
        // The main switch can always be operated. The others need it to be on, and a row with
        // needs also needs that setting: with agent waits off, the notification row is disabled
        // while the remaining rows stay enabled. A disabled row still shows its own stored value.
        const bool isEnabled =
            watch.setting == &sessionWatchesEnabled || (sessionWatchesEnabled() && (!watch.needs || (*watch.needs)()));
        rows << SwitchRow{watch.label.toString(), watch.footnote.toString(), (*watch.setting)(), isEnabled};
    }
    return rows;
}

bool SystemPage::isAccessibilityOn() const
{
    return AccessibilitySwitch::shared().isOn();
}

void SystemPage::runSetup()
{
    SetupWizard::presentSetupWizard(m_app, OnboardingCoordinator::Path::Default);
}

void SystemPage::recordVoiceProfile()
{
    // The short path records nothing, and the long one can't be walked without resetting the user's hotkeys.
    SetupWizard::presentSetupWizard(m_app, OnboardingCoordinator::Path::Full);
    // Comes after the wizard has started the coordinator on the full path, since it redirects that
    // run to the voice recording.
    OnboardingCoordinator::shared().recordVoiceAgain();
}

void SystemPage::deleteVoiceProfile()
{
    // Deletion finishes later. With the page as context, closing the page first drops the failure
    // message but does not call off the deletion.
    QCoro::connect(enrollment().deleteAll(), this, [this](bool isGone) {
        if (!isGone)
            report(u"Could not delete all of the voice profile"_s);
    });
}

void SystemPage::selectTextSize(const QString &id)
{
    // The id is a rawValue handed out by textSizes; one that matches no step changes nothing.
    for (const IslandTextSizeStep &step : IslandTextSizeStep::allCases) {
        if (step.rawValue == id)
            m_app.presentation()->applyUiTextScale(step.scale);
    }
}

void SystemPage::selectMonitorStyle(const QString &id)
{
    // An id that names no style is ignored, and the current style stays.
    if (const auto style = Cases::fromRawValue<ResourceMonitorStyle>(id))
        m_app.presentation()->applyResourceMonitorStyle(*style);
}

// The row is an index into meteredProviders, from 0 to 3; at() throws for anything else.
void SystemPage::switchQuotaMeter(int row, bool isOn)
{
    if (isOn)
        m_app.quotas()->showQuotaMonitor(meteredProviders.at(row));
    else
        m_app.quotas()->hideQuotaMonitor(meteredProviders.at(row));
}

void SystemPage::switchWatch(int row, bool isOn)
{
    // The row counts from the main switch at 0, as watches lists them, and at() throws beyond the
    // table. Switching the main one off leaves the other stored values untouched.
    watchTable.at(row).setting->set(isOn);
    announceChange();
}

void SystemPage::switchAccessibilityOn()
{
    AccessibilitySwitch::shared().switchOn();
}

#include "moc_SystemPage.cpp"
