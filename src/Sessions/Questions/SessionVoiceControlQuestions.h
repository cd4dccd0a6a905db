#pragma once

#include <QStringList>

/// What kind of question a text is. Letter case does not count.
namespace SessionVoiceControl {

/// About prices, news or somebody's product, and not about the user's own work.
bool looksLikeWorldKnowledgeQuery(const QString &text);
/// Also true for the recap of a week.
bool looksLikeDayRecapQuery(const QString &text);
bool looksLikeWeekRecapQuery(const QString &text);
bool looksLikeNewProjectQuery(const QString &text);
bool looksLikePlanningQuery(const QString &text);
/// Whether what is known of the sessions can answer all of it. "What changed in lantern" asks for no more if that is one
/// of the projects, "what changed in React" and "what happened today in politics" do.
bool asksOnlyAboutWork(const QString &text, const QStringList &projects);
/// Which sessions there are and how they stand, and nothing besides.
bool looksLikeSessionListQuery(const QString &text);
/// About the state of the sessions or of the repository; never a recap.
bool looksLikeSessionOverviewQuery(const QString &text);
bool looksLikeProjectContentQuery(const QString &text);

} // namespace SessionVoiceControl
