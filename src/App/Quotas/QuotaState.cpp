#include "App/Quotas/QuotaState.h"

#include "App/AppState.h"
#include "App/Island/IslandState.h"
#include "Island/Panel/IslandPanel.h"
#include "Settings/IslandSettings.h"

QuotaState::QuotaState(AppState &app) : m_app(app), m_pinQuotaWindows(BrillhavenSettings::pinQuotaWindows()) {}

void QuotaState::setPinQuotaWindows(bool pinned)
{
    const bool wasPinned = std::exchange(m_pinQuotaWindows, pinned);
    Q_EMIT pinQuotaWindowsChanged();
    if (pinned == wasPinned)
        return;
    BrillhavenSettings::pinQuotaWindows.set(pinned);
    m_app.island()->panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void QuotaState::setUsageWindowsHovered(bool hovered)
{
    const bool wasHovered = std::exchange(m_usageWindowsHovered, hovered);
    Q_EMIT usageWindowsHoveredChanged();
    if (hovered != wasHovered && m_app.island()->isExpanded())
        m_app.island()->panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

void QuotaState::toggleHiddenExpanded()
{
    setQuotaHiddenExpanded(!quotaHiddenExpanded());
    m_app.island()->panel().syncFrameToCurrentSurface(IslandPanel::Animated::Yes);
}

#include "moc_QuotaState.cpp"
