/*
 * Holds what the views draw and works out how much content to reveal as the panel's height moves
 * between two states.
 */
#include "Island/Panel/IslandPanelPresentation.h"

#include <algorithm>
#include <cmath>
#include <utility>

void IslandPanelPresentation::present(const State &state)
{
    // The whole state is replaced before the first signal, so a slot that reads other properties
    // sees their new values too.
    const State former = std::exchange(m_state, state);
    if (state.isAnimating != former.isAnimating)
        Q_EMIT isAnimatingChanged();
    if (state.from != former.from || state.to != former.to)
        Q_EMIT heightsChanged();
    if (state.expanded != former.expanded)
        Q_EMIT expandedChanged();
}

double IslandPanelPresentation::revealHeight(double panelHeight, double collapsedHeight) const
{
    const auto &[expanded, isAnimating, from, to] = m_state;
    if (!expanded)
        return collapsedHeight;
    // Nearly equal panel heights would make the division below meaningless.
    if (std::abs(to.panel - from.panel) < 0.5)
        return to.content;
    const double progress = (panelHeight - from.panel) / (to.panel - from.panel);
    // Going from panel 100 and content 40 to panel 300 and content 240, a height of 200 reveals
    // 140. Heights outside the range stop at its ends.
    return std::lerp(from.content, to.content, progress > 0 ? std::min(progress, 1.0) : 0);
}

#include "moc_IslandPanelPresentation.cpp"
