#pragma once

#include "Errands/Travel/TravelBrief.h"

/// The places of a flight request.
namespace TravelPlaces {

/// One of the airports that we know, by its code or its city.
std::optional<TravelPlace> resolvePlace(const QString &text);
/// Any other text is a name without a code.
TravelPlace typedPlace(const QString &text);

// These take text in lower case.
/// Whether a place that we know follows one of the words.
bool isAfter(std::initializer_list<QStringView> words, const QString &text);
void applyPlaces(const QString &text, TravelBrief &brief);
/// What else the text says.
QString withoutPlaces(QString text);

} // namespace TravelPlaces
