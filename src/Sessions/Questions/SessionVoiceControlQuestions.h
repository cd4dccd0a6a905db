#pragma once

#include "Language/Utterance.h"

/// What kind of question it is.
namespace SessionVoiceControl {

/// About prices, news or somebody's product, and not about the user's own work.
bool looksLikeWorldKnowledgeQuery(const Utterance &said);
/// Also true for the recap of a week.
bool looksLikeDayRecapQuery(const Utterance &said);
bool looksLikeWeekRecapQuery(const Utterance &said);
bool looksLikeNewProjectQuery(const Utterance &said);
/// What to do next in the user's projects: "what should we do for dinner" is none.
bool looksLikePlanningQuery(const Utterance &said, const QStringList &projects);
/// By name, or as "my project".
bool namesProjects(const Utterance &said, const QStringList &projects);
/// Whether what is known of the sessions can answer all of it. "What changed in lantern" asks for no more if that is one
/// of the projects, "what changed in React" and "what happened today in politics" do.
bool asksOnlyAboutWork(const Utterance &said, const QStringList &projects);
/// Which sessions there are and how they stand, and nothing besides.
bool looksLikeSessionListQuery(const Utterance &said);
/// About the state of the sessions or of the repository; never a recap.
bool looksLikeSessionOverviewQuery(const Utterance &said);
bool looksLikeProjectContentQuery(const Utterance &said);

} // namespace SessionVoiceControl
