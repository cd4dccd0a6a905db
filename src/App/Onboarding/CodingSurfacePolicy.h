#pragma once

#include "App/Onboarding/OnboardingNeighbor.h"
#include "Platform/Cases.h"

/// Where the user runs coding agents.
enum class CodingSurfaceKind { Ide, Tui, Both };
CASES(CodingSurfaceKind, {Ide, u"ide", u"IDE"}, {Tui, u"tui", u"TUI / terminal"}, {Both, u"both", u"Both"})

/// Which editor and which terminal the setup proposes. Each is named by the `id` of its neighbour.
namespace CodingSurfacePolicy {

struct Guess
{
    QString ide;
    QString tui;
};

Guess guess(const QList<OnboardingNeighbor> &detected);
/// The wanted one, unless only others of its kind were detected.
QString resolveAppId(const QString &wanted, const QList<OnboardingNeighbor> &detected, OnboardingNeighbor::Kind kind);
/// All that are known, if none of the kind was detected.
QList<OnboardingNeighbor> pickerOptions(const QList<OnboardingNeighbor> &detected, OnboardingNeighbor::Kind kind);

} // namespace CodingSurfacePolicy
