#include "Platform/Linux/AtSpi/AtSpiGrid.h"

/// Some toolkits count the title bar in and some don't, so the lower corners are compared.
AtSpiGrid AtSpiGrid::between(const QRectF &told, const QRectF &pixels, double scale)
{
    const auto error = [&](double unit) { return qAbs(told.width() * unit - pixels.width()); };
    return {told.bottomLeft(), pixels.bottomLeft(), error(scale) < error(1) ? scale : 1};
}

QRectF AtSpiGrid::pixelsOf(const QRectF &place) const
{
    return {pixel + (place.topLeft() - told) * unit, place.size() * unit};
}
