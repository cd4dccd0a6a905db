#pragma once

#include "App/Onboarding/OnboardingNeighbor.h"
#include "Platform/Cases.h"

/// Where the user runs coding agents.
enum class CodingSurfaceKind { Ide, Tui, Both };
CASES(CodingSurfaceKind, {Ide, u"ide", u"IDE"}, {Tui, u"tui", u"TUI / terminal"}, {Both, u"both", u"Both"})

/// Which editor and which terminal the setup proposes, by the `id` of an `OnboardingNeighbor`.
namespace CodingSurfacePolicy {

struct Guess
{
    QString ide;
    QString tui;
};

Guess guess(const QList<OnboardingNeighbor> &detected);
/// The wanted program, or another one of its kind if only that was found.
QString resolveAppId(const QString &wanted, const QList<OnboardingNeighbor> &detected, OnboardingNeighbor::Kind kind);
/// The programs of the kind that were found; if there are none, all that are known.
QList<OnboardingNeighbor> pickerOptions(const QList<OnboardingNeighbor> &detected, OnboardingNeighbor::Kind kind);

} // namespace CodingSurfacePolicy
