#include "Agent/Intent/OrchestratorIntentPolicy.h"

#include "Agent/Intent/IntentPhrases.h"
#include "Errands/Travel/TravelRequest.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Sessions/Questions/SessionVoiceControlQuestions.h"

using namespace Qt::StringLiterals;
using enum IntentKind;

static std::set<IntentKind> topicsOf(const QString &text)
{
    using namespace SessionVoiceControl;
    std::set<IntentKind> kinds;
    if (looksLikePlanningQuery(text))
        kinds.insert(Planning);
    if (looksLikeDayRecapQuery(text))
        kinds.insert(DayRecap);
    else if (looksLikeSessionListQuery(text))
        kinds.insert(Inventory);
    else if (looksLikeProjectContentQuery(text))
        kinds.insert(Content);
    return kinds;
}

static std::optional<QString> extractProjectCue(const QString &text)
{
    static const Expression separators(uR"([\s?,]+)");
    for (const auto marker : {" on "_L1, " for "_L1, " in "_L1}) {
        const qsizetype start = text.indexOf(marker);
        if (start < 0)
            continue;
        const QString cue =
            text.sliced(start + marker.size()).split(separators, Qt::SkipEmptyParts).mid(0, 3).join(u' ');
        if (Text::isLongerThan(cue, 1) && !Text::isLongerThan(cue, 48))
            return cue;
    }
    return {};
}

static QList<ActionHint> dedupeActions(const QList<ActionHint> &actions)
{
    QList<ActionHint> unique;
    for (const ActionHint action : actions) {
        if (!unique.contains(action))
            unique << action;
    }
    return unique;
}

static double confidenceOf(const TurnIntent &intent, const QString &text)
{
    if (!Text::isLongerThan(text, 3))
        return 0.45;
    if (!intent.actions.isEmpty())
        return 0.9;
    if (std::ranges::none_of(text, [](QChar character) { return character.isSpace(); }))
        return 0.45;
    return intent.kinds.size() == 1 ? 0.8 : 0.7;
}

TurnIntent OrchestratorIntentPolicy::classify(const QString &userText, const TravelBrief &trip)
{
    const QString text = userText.trimmed();
    const QString lower = text.toLower();
    const bool isWorldKnowledge = SessionVoiceControl::looksLikeWorldKnowledgeQuery(text);

    TurnIntent intent{.actions = dedupeActions(detectActions(lower)),
                      .projectCue = extractProjectCue(lower),
                      .explicitTools = explicitToolNamesMentioned(text)};
    if (TravelRequest::looksLikeTravelQuery(text, trip)) {
        intent.kinds = {Travel, LiveResearch};
        intent.actions << ActionHint::Travel;
    } else if (!isWorldKnowledge) {
        intent.kinds = topicsOf(text);
    }
    if (SessionVoiceControl::looksLikeNewProjectQuery(text))
        intent.kinds.insert(NewProject);

    if (!intent.explicitTools.isEmpty()) {
        intent.kinds.erase(Inventory);
        intent.kinds.erase(DayRecap);
    }
    if (intent.asksForAction())
        intent.kinds.insert(Action);
    else if (isWorldKnowledge || intent.kinds.empty())
        intent.kinds = {Chat};
    intent.confidence = confidenceOf(intent, text);
    return intent;
}

QStringList OrchestratorIntentPolicy::explicitToolNamesMentioned(const QString &text)
{
    static const Expression snakeCase(uR"(\b[a-z][a-z0-9]*(?:_[a-z0-9]+)+\b)");
    QStringList names;
    for (const QRegularExpressionMatch &match : snakeCase->globalMatch(text)) {
        if (Text::isAmong(match.capturedView(), IntentPhrases::catalogToolNames))
            names << match.captured();
    }
    names.removeDuplicates();
    return names;
}

OrchestratorRoute OrchestratorIntentPolicy::route(const TurnIntent &intent, Conditions conditions)
{
    using Route = OrchestratorRoute;
    const auto isOnly = [&intent](IntentKind topic) {
        return intent.has(topic)
            && std::ranges::all_of(intent.kinds, [topic](IntentKind kind) { return kind == topic || kind == Chat; });
    };
    const auto isPartOfTrip = [](ActionHint action) {
        return action == ActionHint::OpenPath || action == ActionHint::GenericOpen || action == ActionHint::Travel;
    };

    if (intent.has(Travel) && std::ranges::all_of(intent.actions, isPartOfTrip))
        return Route::TravelAssist;
    if (intent.asksForAction())
        return Route::Tools;
    if (isOnly(NewProject))
        return Route::NewProject;
    if (isOnly(Inventory))
        return Route::SessionOverview;
    if (!conditions.onlyAboutWork)
        return Route::Tools;
    if (isOnly(DayRecap))
        return Route::DayRecap;
    if (intent.has(Planning))
        return conditions.superFast ? Route::PlanningFast : Route::Tools;
    if (!intent.has(Content) && !intent.has(Inventory))
        return Route::Tools;
    if (conditions.superFast)
        return conditions.thinHotBrief ? Route::GroundedContent : Route::TurboContent;
    return conditions.thinHotBrief ? Route::Tools : Route::GroundedContent;
}

bool OrchestratorIntentPolicy::shouldAttachContentSeed(const TurnIntent &intent, OrchestratorRoute route)
{
    return route == OrchestratorRoute::Tools && (intent.has(Content) || intent.has(Inventory) || intent.has(DayRecap));
}
