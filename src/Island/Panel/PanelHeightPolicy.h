#pragma once

#include "Island/NotchMetrics.h"

/// How high the panel is. It must be known before any view is laid out.
namespace PanelHeightPolicy {

struct CollapsedMetrics
{
    double contentHeight;
    double glowBleed;

    double panelHeight() const { return contentHeight + glowBleed; }
};

enum class Activity { Quiet, Work, Talk };
/// Where it would cover windows, the collapsed island is only a thin strip, unless the user talks with the assistant or
/// dictates.
CollapsedMetrics collapsedMetrics(const NotchMetrics &notch, Activity activity);

/// What the expanded island holds.
struct Content
{
    double sideColumn = 0;
    double feed = 0;
    double footer = 0;
    double topChrome = 0;
    double sessionsFloor = 0; ///< above 0 on the sessions pane only
    bool isFullHeight = false;
    bool showsSettings = false;

    /// The height that the body would like, of `most`. The settings' pages are longer than any screen.
    double desiredBody(double most) const;
};

/// Room for three to five cards.
double sessionsFeedHeight(qsizetype cards);

double expandedPanelHeight(const Content &content, const Screen &screen);

} // namespace PanelHeightPolicy
