#pragma once

#include "Errands/Travel/TravelSearchSource.h"
#include "Language/TurnAnswer.h"

/// One fare that a result page shows. A text is empty where the page doesn't say.
struct TravelFlightPick
{
    int priceUSD = 0;
    QString stopsLabel;
    QString departTime; ///< "7:05am"
    QString arriveTime;
    QString airline;

    bool isDirect() const { return stopsLabel == QLatin1StringView("nonstop"); }
    /// "$412 · Alaska · 7:05am–9:30am · nonstop"
    QString line() const;
};

/// Reads fares out of the text of a result page, and words the recommendation.
namespace TravelComparePolicy {

struct Picks
{
    std::optional<TravelFlightPick> direct;
    std::optional<TravelFlightPick> connecting;

    int count() const { return int(direct.has_value()) + int(connecting.has_value()); }
};

QList<TravelFlightPick> picksFromResultText(const QString &text);
/// The cheapest fare of each kind that leaves in the window, else the cheapest of all hours.
Picks bestPicks(const QList<TravelFlightPick> &picks, std::optional<TravelTimeWindow> window);

TurnAnswer formatRecommendation(const QString &briefLines, const Picks &picks,
                                const QList<TravelSearchSource> &sources);

} // namespace TravelComparePolicy
