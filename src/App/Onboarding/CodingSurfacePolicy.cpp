/*
 * Proposes an editor and a terminal from the programs that were found, with a fallback for a kind
 * of which there are none.
 */
#include "App/Onboarding/CodingSurfacePolicy.h"

using namespace Qt::StringLiterals;
using Kind = OnboardingNeighbor::Kind;

CodingSurfacePolicy::Guess CodingSurfacePolicy::guess(const QList<OnboardingNeighbor> &detected)
{
    // The first row of the kind wins. If only a terminal was found, the editor is still "cursor".
    const auto first = [&detected](Kind kind, const QString &otherwise) {
        const QList<OnboardingNeighbor> rows = OnboardingNeighbor::ofKind(detected, kind);
        return rows.isEmpty() ? otherwise : rows.first().id;
    };
    return {first(Kind::Ide, u"cursor"_s), first(Kind::Tui, u"ghostty"_s)};
}

QString CodingSurfacePolicy::resolveAppId(const QString &wanted, const QList<OnboardingNeighbor> &detected, Kind kind)
{
    const QList<OnboardingNeighbor> rows = OnboardingNeighbor::ofKind(detected, kind);
    const bool isDetected = std::ranges::count(rows, wanted, &OnboardingNeighbor::id) > 0;
    // The wanted id also stays if nothing of its kind was found, as there is nothing to replace it
    // with.
    return isDetected || rows.isEmpty() ? wanted : rows.first().id;
}

QList<OnboardingNeighbor> CodingSurfacePolicy::pickerOptions(const QList<OnboardingNeighbor> &detected, Kind kind)
{
    const QList<OnboardingNeighbor> rows = OnboardingNeighbor::ofKind(detected, kind);
    return rows.isEmpty() ? OnboardingNeighbor::ofKind(OnboardingNeighbor::coding(), kind) : rows;
}
