#pragma once

#include <QStringView>

#include <array>

/// One of the text sizes that the user can choose.
struct IslandTextSizeStep
{
    QStringView rawValue;
    QStringView title;
    QStringView percentLabel;
    double scale;

    /// The smallest first.
    static const std::array<IslandTextSizeStep, 4> allCases;

    /// The step nearest to `scale`; the smaller of two that are equally near.
    static const IslandTextSizeStep &nearest(double scale);
};
