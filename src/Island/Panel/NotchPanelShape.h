#pragma once

#include <QPainterPath>

/// The island's outline: a top that flares into the screen's edge, straight sides, round bottom corners.
struct NotchPanelShape
{
    double topExtension = 0;
    double bottomRadius = 0;
    double minHeight = 0;

    /// The outline reaches `topExtension` beyond both sides of `frame` at the top.
    QPainterPath path(const QRectF &frame) const;

    bool operator==(const NotchPanelShape &) const = default;
};

/// Where the pointer counts as being over the island.
struct IslandHoverHitShape
{
    bool expanded = false;
    double collapsedBandHeight = 0;

    QRectF path(const QRectF &frame) const;
};
