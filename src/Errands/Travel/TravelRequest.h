#pragma once

#include "Errands/Travel/TravelBrief.h"
#include "Language/Utterance.h"

/// What one utterance says about a trip.
namespace TravelRequest {

/// Words that developers use too count only while a trip has a destination, or beside a place.
bool looksLikeTravelQuery(const Utterance &command, const TravelBrief &brief);
/// "Two", "in the morning" and "What's the cheapest?" do, while the card asks for what is missing.
bool answersCard(const Utterance &said);
TravelBrief merge(const QString &utterance, TravelBrief prior, QDate today);

} // namespace TravelRequest
