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

    /// Of two that are equally near, the smaller.
    static const IslandTextSizeStep &nearest(double scale);
};
