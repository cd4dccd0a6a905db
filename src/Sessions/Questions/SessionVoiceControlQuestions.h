#pragma once

#include "Language/Utterance.h"

/// Whole sentences about the user's work that have a way of their own to be answered. Anything freer goes to the brain, which
/// has the tools for it.
namespace SessionVoiceControl {

/// Also true for the recap of a week.
bool looksLikeDayRecapQuery(const Utterance &said);
bool looksLikeWeekRecapQuery(const Utterance &said);
bool looksLikeNewProjectQuery(const Utterance &said);
/// What to do next.
bool looksLikePlanningQuery(const Utterance &said, const QStringList &projects);
/// Which sessions there are and how they stand.
bool looksLikeSessionOverviewQuery(const Utterance &said);
/// How a project or an agent gets on.
bool looksLikeProjectContentQuery(const Utterance &said, const QStringList &projects);

} // namespace SessionVoiceControl
