#include "Sessions/Questions/SessionVoiceControlQuestions.h"

#include "Sessions/LiveAgentKind.h"

#include <QSet>

using namespace Qt::StringLiterals;

namespace {

const Phrase worldTopics[] = {
    u"(pricing|prices|price of|stock price|subscription[s]|free tier|news|announced|announcement|weather|release date)",
    u"(latest|newest) (release|version|model)",
    u"how much (does|do|is)",
    u"capital of",
    u"who (invented|won|founded)",
};
const Phrase providers[] = {
    u"(openai|anthropic|xai|chatgpt|gpt|gemini|copilot|nvidia|google|microsoft|apple)",
    u"{agent}",
};
const Phrase productQuestions[] = {
    u"({whats}|what does|who (makes|owns)|compare|versus|vs|difference between|better than)",
    u"(cost[s]|price|plans|pro plan|max plan|offer[s]|release[d]|coming out|come out)",
};
const Phrase ownWork[] = {
    u"(session[s]|project[s]|repo|repository|codebase|branch|commit|island|brillhaven|working on|doing|our)",
    u"my (agent[s]|app|code)",
    u"(did|have|are|should) we",
    u"(did|have) i",
};

const Phrase recaps[] = {
    u"(recap|catch me up|catch up on what)",
    u"what (did|have) (we|i) (do|done|get done|work on|been working on|accomplish|ship|miss)",
    u"what (we|i) did",
    u"what got done",
    u"(summarize|summarise|summary of) ((my|the) (day|week)|today)",
    u"(daily|weekly) summary",
    u"how did (today|the day) go",
    u"today['s|s] (work|progress)",
};
const Phrase recapTimes[] = {u"(today|this morning|this afternoon|this week|past week)",
                             u"while i was (away|gone|out|at lunch)"};
const Phrase workDone[] = {
    u"what (happened|changed)",
    u"what (have|did) (we|i)",
    u"(got done|worked on|progress)",
};
const Phrase weeks[] = {u"(week[s]|weekly|seven days|7 days)"};

const Phrase newProjects[] = {
    u"new (project[s]|side project|app idea|idea[s])",
    u"(project|app|startup) idea[s]",
    u"({what-to-build}|something new to build|build something new|start something new|next project|greenfield)",
};
/// With these somebody wants ideas, whatever they are to be about.
const Phrase ideaRequests[] = {
    u"(give|suggest|brainstorm|need|propose|pitch|{what-to-build})",
};

const Phrase plans[] = {
    u"what should (we do|i do next|(we|i) (work on|focus on|tackle))",
    u"(what to work on|{whats} left to do|{whats} the plan|where do we go from here)",
    u"(make|give me|draft|come up with) a plan",
    u"(improvement plan|plan the next|plan out|prioritize|prioritise)",
    u"(how (can|should)|what should) we improve",
    u"what would you improve",
};
/// Things may be called so too: "the next steps button is disabled".
const Phrase planNames[] = {
    u"({whats} next !(week|weekend|month|year)|what next|next (step|move)[s]|road-map|priorities)"};

const Phrase bareOverviews[] = {
    u"(status|[my] sessions|[my] agents|overview|status update)",
    u"{whats} (the status|open|going on|happening|active)",
};
const Phrase overviews[] = {
    u"(session[s] status|agent status|session overview)",
    u"({whats}|anything) running",
    u"{whats} on (the|my) island",
    u"what do i have (open|running)",
    u"(who needs me|who('s|s| is) waiting)",
};
const Phrase sessionWords[] = {
    u"sessions",
    u"(my|the|which|what|any|many|coding|running|active|open) agents",
};
const Phrase stateQuestions[] = {
    u"(list|show|which|how many|any|status|overview|doing|up to|running|open|active|busy|idle|waiting|describe)",
    u"(how are|do i have)",
};
const Phrase otherStates[] = {
    u"((git|repo|repository|quota) status|working tree|uncommitted|status of the plan)",
};

/// Questions of a programmer that merely share words with those about the day or the projects.
const Phrase generalQuestions[] = {
    u"how (do (i|you)|(can|would|should) i|to)",
    u"(recap how|do wrong|did wrong|{whats} (a|an))",
};
/// "Explain what a day recap is".
const Phrase aboutRecaps[] = {
    u"what (a|an) {thing:4} (is|means|does)",
    u"recap[s] (is|are|mean[s]|do|does|work[s])",
};
const Phrase otherSubjects[] = {
    u"(article|video|movie|episode|book|chapter|game|meeting|e-mail[s]|mail|calendar|page|thread|file)",
};
const Phrase files[] = {
    u"(file[s]|folder[s]|directory|readme|md|txt|json|grep|search)",
};
const Phrase orders[] = {
    u"(send|ask|have|run|commit|push|stash|revert|delete|remove|close|kill|stop|fix|write|create|make|add|remind|set)",
    u"(continue|resume|carry|keep)",
};

const Phrase workInProgress[] = {
    u"((are|were) we|(am|was) i) working on",
    u"(working on right now|where were we|what are we building|recent changes|what changed in|progress on)",
    u"where did (we|i) leave off",
    u"{whats} the status (of|on)",
    u"(going on (in|with)|happening in)",
};
const Phrase projectWords[] = {
    u"(project[s]|repo[s]|codebase|brillhaven)",
    u"(my|our|this) (repository|app)",
    u"(the app|my session[s]|(this|that|last) session|the sessions|the agent|my agent[s])",
};
const Phrase agentWork[] = {
    u"(doing|working on|up to|say|said|saying|done|did|finish|finished|stuck|status|waiting|found|changed)",
};
const Phrase asksAboutAgent[] = {u"(what['s|s]|how['s|s]|why|is|has|did) … {agent} …"};
const Phrase agentSession[] = {u"{agent} session"};
const Phrase contentQuestions[] = {
    u"({whats}|what (does|did|has|are|was)|how('s|s| is| does)|why (did|is))",
    u"(tell me about|explain|describe|summarize|summarise|summary|overview|purpose|status)",
};
const Phrase aboutSomething[] = {u"{whats} !(this|that) {name} (about|doing)"};
const Phrase planStatus[] = {u"status of the plan"};

/// With the names of the agents, all that a question for the list of sessions is made of.
constexpr QStringView overviewWords =
    u"a about active agent agents all an and any anything are at attention busy can code coding could current currently "
    "describe do doing for give going have hello hey hi how i idle ilvane in input is island know list live many me "
    "moment my need needs now of ok okay on open or our overview please quick right running see session sessions show so "
    "status still tell terminal that the there to up us vessa waiting want we what whats which who whos would you";
/// What else stands in questions about the user's work, besides the names of his projects.
constexpr QStringView workWords =
    u"7 accomplish afternoon am app away backlog been brainstorm brillhaven build building catch change changed changes codebase come "
    "daily day days did does done draft explain finish finished focus found from get go gone got greenfield happened happening "
    "has here hows idea ideas improve improvement last leave left lunch make map milestone miss morning move moves new next off out past "
    "pitch plan priorities prioritise prioritize progress project projects propose purpose recap recent release repo repos "
    "repository road roadmap said say saying seven ship should side something sprint start startup step steps stuck suggest "
    "summarise summarize summary tackle this today todays was week weekly weeks were where while why with work worked working";

QSet<QString> wordsIn(QStringView texts)
{
    const QStringList words = texts.toString().toLower().split(u' ', Qt::SkipEmptyParts);
    return {words.begin(), words.end()};
}

const QSet<QString> &wordsOfOverviews()
{
    static const auto &words = *new QSet([] {
        QSet<QString> all = wordsIn(overviewWords);
        for (const QString &name : LiveAgentKinds::agentNames())
            all += wordsIn(name);
        return all;
    }());
    return words;
}

const QSet<QString> &wordsOfWork()
{
    static const auto &words = *new QSet(wordsOfOverviews() + wordsIn(workWords));
    return words;
}

bool consistsOf(const Utterance &said, const QSet<QString> &words)
{
    return std::ranges::all_of(said.words(), [&words](const QString &word) { return words.contains(word.toLower()); });
}

QSet<QString> wordsOfNames(const QStringList &projects)
{
    return wordsIn(Utterance(projects.join(u' ')).words().join(u' '));
}

bool asksForRecap(const Utterance &said)
{
    // "Carry on with what we did" and "recap the day and send it to Ann" want more.
    if (said.mentions(otherSubjects) || said.mentions(generalQuestions) || said.mentions(aboutRecaps)
        || said.ordersAtStart(orders))
        return false;
    return said.mentions(recaps) || (said.mentions(recapTimes) && said.mentions(workDone));
}

bool asksAboutAgentsWork(const Utterance &said)
{
    return said.takenBy(asksAboutAgent) && said.mentions(agentWork) && !said.mentions(worldTopics);
}

} // namespace

bool SessionVoiceControl::looksLikeWorldKnowledgeQuery(const Utterance &said)
{
    if (said.mentions(ownWork) || asksAboutAgentsWork(said))
        return false;
    return said.mentions(worldTopics)
        || (said.mentions(providers) && said.mentions(productQuestions) && !said.mentions(plans)
            && !said.mentions(planNames));
}

bool SessionVoiceControl::looksLikeDayRecapQuery(const Utterance &said)
{
    return asksForRecap(said);
}

bool SessionVoiceControl::looksLikeWeekRecapQuery(const Utterance &said)
{
    return bool(said.mentions(weeks));
}

bool SessionVoiceControl::looksLikeNewProjectQuery(const Utterance &said)
{
    // "Make a folder for the new project" wants a tool, not ideas.
    const bool isOrder = said.mentions(files) || said.ordersAtStart(orders);
    return said.mentions(newProjects) && !isOrder && !said.mentions(generalQuestions)
        && (said.mentions(ideaRequests) || consistsOf(said, wordsOfWork()));
}

bool SessionVoiceControl::looksLikePlanningQuery(const Utterance &said, const QStringList &projects)
{
    if (said.mentions(files) || said.mentions(planStatus))
        return false;
    const bool asksForPlan = bool(said.mentions(plans));
    return (asksForPlan && namesProjects(said, projects))
        || ((asksForPlan || said.mentions(planNames)) && asksOnlyAboutWork(said, projects));
}

bool SessionVoiceControl::namesProjects(const Utterance &said, const QStringList &projects)
{
    // "The app" may be the name of one, and no word in it tells which is meant.
    const QSet<QString> names = wordsOfNames(projects) - wordsOfWork();
    return said.mentions(projectWords)
        || std::ranges::any_of(said.words(), [&names](const QString &word) { return names.contains(word.toLower()); });
}

bool SessionVoiceControl::asksOnlyAboutWork(const Utterance &said, const QStringList &projects)
{
    return consistsOf(said, wordsOfWork() + wordsOfNames(projects));
}

bool SessionVoiceControl::looksLikeSessionListQuery(const Utterance &said)
{
    if (said.mentions(generalQuestions))
        return false;
    // The list is made without a brain, so whatever else was asked with it would be lost.
    return said.takenBy(bareOverviews)
        || ((said.mentions(overviews) || (said.mentions(sessionWords) && said.mentions(stateQuestions)))
            && consistsOf(said, wordsOfOverviews()));
}

bool SessionVoiceControl::looksLikeSessionOverviewQuery(const Utterance &said)
{
    return looksLikeSessionListQuery(said)
        || (said.mentions(otherStates) && !asksForRecap(said) && !said.ordersAtStart(orders));
}

bool SessionVoiceControl::looksLikeProjectContentQuery(const Utterance &said)
{
    // Content is answered from the briefs alone, and files and git need tools.
    if (said.mentions(files) || said.mentions(otherStates) || said.ordersAtStart(orders)
        || said.mentions(generalQuestions))
        return false;
    return said.mentions(workInProgress) || asksAboutAgentsWork(said)
        || ((said.mentions(projectWords) || said.mentions(agentSession)) && said.mentions(contentQuestions))
        || (said.takenBy(aboutSomething) && !said.mentions(otherSubjects));
}
