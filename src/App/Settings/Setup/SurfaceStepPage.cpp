/*
 * Lets the user choose between editors, terminals or both for coding agents, and then a preferred
 * program of each kind. The choices are stored in the coordinator, and the lists are built from
 * the programs it has detected. The chosen surface decides which of the two lists is offered.
 */
#include "App/Settings/Setup/SurfaceStepPage.h"

using namespace Qt::StringLiterals;

using enum CodingSurfaceKind;

// Which programs are offered, and in what order, is up to `CodingSurfacePolicy`; this only turns
// them into rows.
static QList<SettingsChoice> options(const QList<OnboardingNeighbor> &detected, OnboardingNeighbor::Kind kind)
{
    QList<SettingsChoice> rows;
    for (const OnboardingNeighbor &app : CodingSurfacePolicy::pickerOptions(detected, kind))
        rows << SettingsChoice{app.id, app.name};
    return rows;
}

QString SurfaceStepPage::detectedLine() const
{
    QStringList names;
    for (const OnboardingNeighbor &app : m_onboarding.detected()) {
        // Dictation programs are left out, as no agent can run in them.
        if (app.kind != OnboardingNeighbor::Kind::Dictation)
            names << app.name;
    }
    return "Detected: "_L1 + names.join(", "_L1);
}

QList<SettingsChoice> SurfaceStepPage::surfaces() const
{
    const auto row = [](CodingSurfaceKind kind, const QString &detail) {
        return SettingsChoice{Cases::rawValue(kind), Cases::label(kind), detail};
    };
    return {row(Ide, u"Cursor, VS Code, Zed."_s), row(Tui, u"Ghostty, Kitty, Warp."_s),
            row(Both, u"IDE for some jobs, TUI for others."_s)};
}

QString SurfaceStepPage::surface() const
{
    // The surface is optional: an empty text means that none has been chosen.
    return m_onboarding.codingSurface() ? Cases::rawValue(*m_onboarding.codingSurface()) : QString();
}

bool SurfaceStepPage::offersEditors() const
{
    // An unset surface differs from `Tui` as well, so editors are offered before any choice, and
    // `offersTerminals` works likewise. After that, `Ide` leaves only editors, `Tui` only
    // terminals, and `Both` keeps the two.
    return m_onboarding.codingSurface() != Tui;
}

QList<SettingsChoice> SurfaceStepPage::editors() const
{
    return options(m_onboarding.detected(), OnboardingNeighbor::Kind::Ide);
}

QString SurfaceStepPage::editor() const
{
    return m_onboarding.preferredIde();
}

bool SurfaceStepPage::offersTerminals() const
{
    return m_onboarding.codingSurface() != Ide;
}

QList<SettingsChoice> SurfaceStepPage::terminals() const
{
    return options(m_onboarding.detected(), OnboardingNeighbor::Kind::Tui);
}

QString SurfaceStepPage::terminal() const
{
    return m_onboarding.preferredTui();
}

void SurfaceStepPage::selectSurface(const QString &id)
{
    m_onboarding.setCodingSurface(Cases::fromRawValue<CodingSurfaceKind>(id));
}

void SurfaceStepPage::selectEditor(const QString &id)
{
    m_onboarding.setPreferredIde(id);
}

void SurfaceStepPage::selectTerminal(const QString &id)
{
    m_onboarding.setPreferredTui(id);
}

#include "moc_SurfaceStepPage.cpp"
