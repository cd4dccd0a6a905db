/*
 * Sorts an utterance into kinds of intent and then picks the route that answers it. classify
 * gathers actions, tools named outright, topics and a confidence into one TurnIntent; route and
 * shouldAttachContentSeed read only that record and never the text again. The order within
 * classify matters, since later fields are worked out from earlier ones: the confidence and the
 * wish to act on a window both depend on the finished list of actions. The order within route
 * matters as well, because the first rule that fits wins. No state is kept between calls.
 */
#include "Agent/Intent/OrchestratorIntentPolicy.h"

#include "Errands/Travel/TravelRequest.h"
#include "Platform/Text.h"
#include "Sessions/Questions/SessionVoiceControlQuestions.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;
using enum IntentKind;

/// "Good morning" and "thanks" have none.
static bool hasSubject(const Utterance &said)
{
    // The words are counted per clause, so it takes four in one of them: two greetings of two
    // words each don't add up.
    return std::ranges::any_of(
        said.clauses(), [](const Utterance::Clause &clause) { return Utterance::wordsOf(clause.text).size() > 3; });
}

/// "What should I do next?" goes on with what was spoken of just before, be it a recipe.
static bool goesOnWithOther(const OrchestratorIntentPolicy::Context &context)
{
    const Utterance before(context.questionBefore);
    return hasSubject(before)
        && OrchestratorIntentPolicy::classify(before, {.projects = context.projects}).kinds == std::set{Chat};
}

static std::set<IntentKind> topicsOf(const Utterance &said, const OrchestratorIntentPolicy::Context &context)
{
    using namespace SessionVoiceControl;
    std::set<IntentKind> kinds;
    if (looksLikePlanningQuery(said, context.projects) && !goesOnWithOther(context))
        kinds.insert(Planning);
    // At most one of these three is set, and the earlier test wins. Planning may stand beside it.
    if (looksLikeDayRecapQuery(said))
        kinds.insert(DayRecap);
    else if (looksLikeSessionOverviewQuery(said))
        kinds.insert(Inventory);
    else if (looksLikeProjectContentQuery(said, context.projects))
        kinds.insert(Content);
    return kinds;
}

static std::optional<QString> extractProjectCue(const Utterance &said)
{
    constexpr qsizetype longestQuestion = 2000;
    const QString text = said.said().first(std::min(said.said().size(), longestQuestion)).toLower().simplified();
    // The markers are tried in this order, not by their place in the text: "look for bugs in the
    // parser on main" gives "main". Of "the crash on login page, please now" the cue is "login
    // page please", three words at most.
    for (const auto marker : {" on "_L1, " for "_L1, " in "_L1}) {
        const qsizetype place = text.indexOf(marker);
        const QString rest = place < 0 ? QString() : text.sliced(place + marker.size());
        const QString cue = QString(rest).replace(u'?', u' ').replace(u',', u' ').simplified().section(u' ', 0, 2);
        if (Text::isLongerThan(cue, 1) && !Text::isLongerThan(cue, 48))
            return cue;
    }
    return {};
}

static double confidenceOf(const TurnIntent &intent, const QString &text)
{
    // Length comes before actions: a text of up to three characters gets 0.45 even if an action
    // was found.
    if (!Text::isLongerThan(text, 3))
        return 0.45;
    if (!intent.actions.isEmpty())
        return 0.9;
    if (std::ranges::none_of(text, [](QChar character) { return character.isSpace(); }))
        return 0.45;
    return intent.kinds.size() == 1 ? 0.8 : 0.7;
}

/// "Make the title bold in Writer", whose windows are of "libreoffice-writer".
static bool isForProgram(const Utterance &said, const QStringList &programs)
{
    const QStringList names = Utterance::wordsOf(programs.join(u' ').toLower());
    return std::ranges::any_of(said.clauses(), [&names](const Utterance::Clause &clause) {
        const QStringList words = Utterance::wordsOf(clause.text.toLower());
        // Starts at 1 because each word is judged by the one before it. In "make the title bold in
        // writer" the search stops at index 5.
        const auto isPlace = [&](qsizetype index) {
            return words[index - 1] == "in"_L1 && names.contains(words[index]);
        };
        qsizetype index = 1;
        while (index < words.size() && !isPlace(index))
            ++index;
        return clause.sense == Utterance::Sense::Order && index < words.size();
    });
}

bool OrchestratorIntentPolicy::mayBeShortcut(const QString &message)
{
    constexpr qsizetype longest = 300;
    const QString text = message.trimmed();
    return (text.size() <= longest && !text.contains(u'\n')) || text.startsWith("note:"_L1, Qt::CaseInsensitive);
}

TurnIntent OrchestratorIntentPolicy::classify(const Utterance &said, const Context &context)
{
    TurnIntent intent{.actions = detectActions(said),
                      .projectCue = extractProjectCue(said),
                      .explicitTools = explicitToolNamesMentioned(said),
                      .saysGoAhead = saysGoAhead(said),
                      .mayBeOthersText = !mayBeShortcut(said.said())};
    if (TravelRequest::looksLikeTravelQuery(said, context.trip)) {
        // Replaces the topics instead of adding to them. The hint below also lifts the confidence
        // to 0.9 and rules out mayActOnWindow.
        intent.kinds = {Travel, LiveResearch};
        intent.actions << ActionHint::Travel;
    } else {
        intent.kinds = topicsOf(said, context);
    }
    if (SessionVoiceControl::looksLikeNewProjectQuery(said))
        intent.kinds.insert(NewProject);

    // Whoever names a tool wants that tool, not a ready overview or recap.
    if (!intent.explicitTools.isEmpty()) {
        intent.kinds.erase(Inventory);
        intent.kinds.erase(DayRecap);
    }
    intent.mayActOnWindow = intent.actions.isEmpty() && isForProgram(said, context.programs);
    if (intent.asksForAction())
        intent.kinds.insert(Action);
    else if (intent.kinds.empty())
        intent.kinds = {Chat};
    intent.confidence = confidenceOf(intent, said.said().trimmed());
    return intent;
}

QStringList OrchestratorIntentPolicy::explicitToolNamesMentioned(const Utterance &said)
{
    QStringList names, words = said.words();
    words.removeAll(u"the"_s); // "use the write_file tool", but "why does write_file return None"
    // Only the word right after "use" or "call" counts: "use write_file and read_file" gives
    // write_file alone. The underscore keeps "use bash" out.
    for (qsizetype index = 1; index < words.size(); ++index) {
        const BrainTool *tool = words[index].contains(u'_') ? BrainTools::find(words[index]) : nullptr;
        if (tool && Text::isAmong(words[index - 1].toLower(), {u"use", u"call"}) && !names.contains(tool->name))
            names << tool->name.toString();
    }
    return names;
}

OrchestratorRoute OrchestratorIntentPolicy::route(const TurnIntent &intent, Conditions conditions)
{
    using Route = OrchestratorRoute;
    // Chat beside the topic does no harm, but a second real topic does.
    const auto isOnly = [&intent](IntentKind topic) {
        return intent.has(topic)
            && std::ranges::all_of(intent.kinds, [topic](IntentKind kind) { return kind == topic || kind == Chat; });
    };
    const auto isPartOfTrip = [](ActionHint action) {
        return action == ActionHint::OpenPath || action == ActionHint::GenericOpen || action == ActionHint::Travel;
    };

    if (intent.mayBeOthersText)
        return Route::Tools;
    // A further wish, such as Mail, takes the turn out of TravelAssist.
    if (intent.has(Travel) && std::ranges::all_of(intent.actions, isPartOfTrip))
        return Route::TravelAssist;
    if (intent.asksForAction() || intent.mayActOnWindow)
        return Route::Tools;
    if (isOnly(NewProject))
        return Route::NewProject;
    if (isOnly(Inventory))
        return Route::SessionOverview;
    if (intent.has(Planning))
        return conditions.superFast ? Route::PlanningFast : Route::Tools;
    // Inventory gets this far only beside another topic, since alone it has been routed above.
    const bool hasAnswer = conditions.superFast && !conditions.thinHotBrief;
    return hasAnswer && (intent.has(Content) || intent.has(Inventory)) ? Route::TurboContent : Route::Tools;
}

bool OrchestratorIntentPolicy::shouldAttachContentSeed(const TurnIntent &intent, OrchestratorRoute route)
{
    return route == OrchestratorRoute::Tools && (intent.has(Content) || intent.has(Inventory) || intent.has(DayRecap));
}
