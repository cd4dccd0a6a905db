#pragma once

#include "Errands/Travel/TravelBrief.h"

/// The dates of a flight request, which is in lower case.
namespace TravelDates {

/// What is said last holds. Without a year, the next such day is meant.
void applyDates(const QString &text, QDate today, TravelBrief &brief);

} // namespace TravelDates
