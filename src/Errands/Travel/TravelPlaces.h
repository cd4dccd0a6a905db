#pragma once

#include "Errands/Travel/TravelBrief.h"
#include "Language/Phrase.h"

/// The places of a flight request.
namespace TravelPlaces {

/// One of the known airports, by its code or its city: "Denver", not "Denver test".
std::optional<TravelPlace> placeCalled(const QString &text);
/// The same, by how the text begins, or by the beginning of a name.
std::optional<TravelPlace> resolvePlace(const QString &text);
/// Any other text is a name without a code.
TravelPlace typedPlace(const QString &text);

/// The first known airport among those that stand in the phrase's slot {city}.
std::optional<TravelPlace> knownPlace(const Phrase &phrase, const QString &text,
                                      std::optional<TravelPlace> (*resolve)(const QString &) = resolvePlace);
void applyPlaces(const QString &text, TravelBrief &brief);

} // namespace TravelPlaces
