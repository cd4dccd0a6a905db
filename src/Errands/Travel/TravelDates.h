#pragma once

#include "Errands/Travel/TravelBrief.h"

/// The dates of a flight request, which is in lower case.
namespace TravelDates {

/// What is said last holds. Without a year, the next such day is meant. Numbers are read month first.
void applyDates(const QString &text, QDate today, TravelBrief &brief);

/// A word that tells when, and so is no part of a place's name.
bool isDateWord(const QString &word);

} // namespace TravelDates
