/*
 * Sorts a spoken sentence into kinds of question about the user's work by holding it against
 * tables of phrase patterns. Recap, new-project and overview questions need only a match; planning
 * and content questions also pass through `isAboutWork`, which compares the words captured for
 * {project} with the known project names. The functions keep no state beyond constant tables and
 * do not exclude one another, so one sentence may get more than one yes.
 */
#include "Sessions/Questions/SessionVoiceControlQuestions.h"

using namespace Qt::StringLiterals;

namespace {

const Phrase recaps[] = {
    u"[(give|show) me] [a|the|my] [quick|daily|weekly] recap [(of|for) [the|my|our] (day|week|today)]",
    u"(recap|summarize|summarise|sum up) ([the|my|our|this] (day|week)|today)",
    u"[tell me|remind me] what ((did|have) (we|i) (do|done|get done|work on|worked on|been working on)|(we|i) did) [so far] [today|this (morning|afternoon|week)|[the] (last|past) week]",
    u"what (happened|changed|did i miss) while i was (away|gone|out)",
    u"(catch me up|what did i miss|what got done today)",
};

const Phrase newProjects[] = {
    u"what (should|could|can) (we|i) build [next]",
    u"[(give|suggest|pitch) [me]|i need|brainstorm] [a|an|some|{number}] [new] [side] (project|app|startup) idea[s]",
    u"[a] new project",
};

// Patterns without {project}, such as "what to work on", need no known project to pass; the last
// one always names something and is checked.
const Phrase plans[] = {
    u"({whats}|what) next [(in|for|on) {project}]",
    u"[{whats}] [the|my|our] (next steps|road-map) [(in|for|on) {project}]",
    u"what should (we|i) (do|work on|focus on|tackle) (next|now|today|first) [(in|for|on) {project}]",
    u"(what to work on|{whats} left to do|where do we go from here)",
    u"(make|give me|draft) a (plan|road-map) for {project}",
};

const Phrase overviews[] = {
    u"([my] (sessions|agents)|(session|agent)[s] (status|overview))",
    u"(list|show [me]) [all] [my|the] [open|running|active] (sessions|agents)",
    u"(what|which) [coding|{agent}] (sessions|agents) (are|do i have) [open|running|active|idle|waiting [for me]]",
    u"(what|how) are [all] (my|the) (sessions|agents) [doing|up to|working on]",
    u"who('s|s| is| are) waiting for me [right now|now]",
    u"who needs me [right now|now]",
};

const Phrase contents[] = {
    u"what (am i|are we|was i|were we) working on [right now|now]",
    u"where (were we|did (we|i) leave off)",
    u"{whats} {project} about",
    u"{whats} the status (of|on) {project}",
    u"how('s|s| is) {project} (going|doing|coming along)",
    u"what changed in {project} [today|recently]",
    u"(tell me about|describe|summarize|summarise) {project}",
    u"{whats} {agent} (doing|working on|up to|saying)",
    u"what did {agent} (do|say|change|find)",
    u"is {agent} [still] (done|finished|stuck|waiting|busy|working|running)",
};

/// Whether the sentence names one of the `projects`, or "my project": "make a plan for the garden" is not about work.
bool isAboutWork(const Utterance &said, std::span<const Phrase> table, const QStringList &projects)
{
    // It has to cover the whole captured name: "the project" passes, "the project plan" does not.
    static const Phrase mine = u"(my|our|this|the) (project|app|repo|repository|codebase)";
    const auto match = said.takenBy(table);
    // Both sides are lower-cased, split into words and joined by one space, so "Night  Owl" and
    // "night owl" are equal.
    const QString name = Utterance::wordsOf(match.words("project"_L1).toLower()).join(u' ');
    // No name means that the pattern has no {project} or that its optional part was left out:
    // "what next" passes even when `projects` is empty.
    return match
        && (name.isEmpty() || mine.whole(name) || std::ranges::any_of(projects, [&name](const QString &project) {
                return Utterance::wordsOf(project.toLower()).join(u' ') == name;
            }));
}

} // namespace

bool SessionVoiceControl::looksLikeDayRecapQuery(const Utterance &said)
{
    return bool(said.takenBy(recaps));
}

bool SessionVoiceControl::looksLikeWeekRecapQuery(const Utterance &said)
{
    // Only the word is looked for, not a recap pattern, so a yes here means a recap only together
    // with one from `looksLikeDayRecapQuery`.
    static const Phrase weeks[] = {u"(week|weekly)"};
    return bool(said.mentions(weeks));
}

bool SessionVoiceControl::looksLikeNewProjectQuery(const Utterance &said)
{
    return bool(said.takenBy(newProjects));
}

bool SessionVoiceControl::looksLikePlanningQuery(const Utterance &said, const QStringList &projects)
{
    return isAboutWork(said, plans, projects);
}

bool SessionVoiceControl::looksLikeSessionOverviewQuery(const Utterance &said)
{
    return bool(said.takenBy(overviews));
}

bool SessionVoiceControl::looksLikeProjectContentQuery(const Utterance &said, const QStringList &projects)
{
    return isAboutWork(said, contents, projects);
}
