/*
 * Leads through a conflict over hotkeys, from the programs found to the keys that result. The
 * coordinator holds the user's choice and the programs already dealt with, while
 * `HotkeyClashPolicy` decides which keys follow from a clash. Choosing Brillhaven leaves the
 * clashing programs in `appsToFix` until `noteRebound` has been called for each.
 */
#include "App/Settings/Setup/ShortcutsStepPage.h"

#include "App/Onboarding/HotkeyClashPolicy.h"
#include "Settings/HotkeySettings.h"

using namespace Qt::StringLiterals;

// For the keys F5 and F6 the lines read "May use: F5 · F6" and "Free F5 and F6."
static NeighborRow rowOf(const OnboardingNeighbor &app)
{
    return {app.id,
            app.name,
            app.clashesWithDefaults,
            u"May use: "_s + app.assumedKeys.join(u" · "_s),
            u"Free %1."_s.arg(app.assumedKeys.join(" and "_L1)),
            app.rebindSteps};
}

static HotkeyClashPolicy::Resolved resolved(const OnboardingCoordinator &onboarding)
{
    using HotkeyClashPolicy::Clash;
    // Depends on whether a clash is still live, so the resulting labels can change as programs are
    // dealt with.
    return HotkeyClashPolicy::resolve(onboarding.clashStillLive() ? Clash::Yes : Clash::No);
}

QList<NeighborRow> ShortcutsStepPage::dictationApps() const
{
    QList<NeighborRow> rows;
    for (const auto &app : OnboardingNeighbor::ofKind(m_onboarding.detected(), OnboardingNeighbor::Kind::Dictation))
        rows << rowOf(app);
    return rows;
}

QStringList ShortcutsStepPage::clashingNames() const
{
    QStringList names;
    for (const NeighborRow &app : dictationApps()) {
        if (app.clashes)
            names << app.name;
    }
    return names;
}

bool ShortcutsStepPage::hasClash() const
{
    return !clashingNames().isEmpty();
}

QString ShortcutsStepPage::situationLine() const
{
    return hasClash() ? clashingNames().join(", "_L1) + " may use the same keys. Choose which app keeps them."_L1
                      : u"No other app appears to need Brillhaven’s default shortcuts."_s;
}

QString ShortcutsStepPage::defaultKeys() const
{
    return u"%1 and %2"_s.arg(BrillhavenSettings::defaultHotkey(Hotkey::Type).label,
                              BrillhavenSettings::defaultHotkey(Hotkey::Talk).label);
}

QString ShortcutsStepPage::keepOtherDetail() const
{
    if (hasClash()) {
        // Asks for the clash case directly, because this describes what the user would get,
        // whatever has been chosen so far.
        const auto shifted = HotkeyClashPolicy::resolve(HotkeyClashPolicy::Clash::Yes);
        return u"Type: %1. Talk: %2. Check other apps for conflicts with these combinations too."_s.arg(
            shifted.type.label, shifted.talk.label);
    }
    return u"No conflict was detected, so Brillhaven keeps its default shortcuts. You can customize them in Settings."_s;
}

bool ShortcutsStepPage::choseBrillhaven() const
{
    return m_onboarding.wantDefault() == true;
}

bool ShortcutsStepPage::choseOther() const
{
    return m_onboarding.wantDefault() == false;
}

QString ShortcutsStepPage::resolvedTypeLabel() const
{
    return resolved(m_onboarding).type.label;
}

QString ShortcutsStepPage::resolvedTalkLabel() const
{
    return resolved(m_onboarding).talk.label;
}

QList<NeighborRow> ShortcutsStepPage::appsToFix() const
{
    QList<NeighborRow> rows;
    for (const OnboardingNeighbor &app : m_onboarding.detected()) {
        // Unlike `dictationApps`, this looks at programs of every kind. If two clash and one has
        // been noted as rebound, only the other is listed.
        if (choseBrillhaven() && app.clashesWithDefaults && !m_onboarding.resolvedClashIDs().contains(app.id))
            rows << rowOf(app);
    }
    return rows;
}

void ShortcutsStepPage::chooseBrillhaven()
{
    // The choice is made before the step is left. `keepOtherApp`, by contrast, stays on the step.
    m_onboarding.chooseBrillhavenForTalkAndType();
    m_onboarding.advance();
}

void ShortcutsStepPage::keepOtherApp()
{
    m_onboarding.setWantDefault(false);
    // Forgets which programs were rebound, so that they are listed again if the user returns to
    // Brillhaven's keys.
    m_onboarding.setResolvedClashIDs({});
}

void ShortcutsStepPage::noteRebound(const QString &id)
{
    // A union of sets, so noting the same program twice changes nothing. The hotkeys are applied
    // afterwards, when the coordinator already has the new set.
    m_onboarding.setResolvedClashIDs(m_onboarding.resolvedClashIDs() | QSet{id});
    m_onboarding.applyResolvedHotkeys();
}

#include "moc_ShortcutsStepPage.cpp"
