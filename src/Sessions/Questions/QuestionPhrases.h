/*
 * Word lists for telling what a question is about: the outside world, the user's own work, a
 * recap, a plan, new ideas, or the state of sessions and projects. There is no logic here, and
 * single lists prove little, since many words stand in several: "status" alone is in five of them.
 * Whoever changes an entry should look for it in the other lists too. Since whole words count,
 * singular and plural, or "summarize" and "summarise", need an entry each, and an entry with a
 * capital letter or an apostrophe would break the rule the others follow.
 */
#pragma once

#include <QStringView>

/// Whole words in lower case and without apostrophes; "whats" also stands for "what is".
namespace QuestionPhrases {

// Phrases that point to facts outside the user's projects. The bare word "price" is missing here
// and stands in `productQuestions`, while "price of" and "prices" count: "what is the price of
// copper" holds the first of them.
inline constexpr QStringView worldTopics[] = {
    u"pricing",      u"price of",      u"prices",       u"how much does", u"how much is",    u"how much do",
    u"subscription", u"subscriptions", u"free tier",    u"release date",  u"latest release", u"latest version",
    u"latest model", u"newest model",  u"news",         u"announced",     u"announcement",   u"stock price",
    u"weather",      u"capital of",    u"who invented", u"who won",       u"who founded"};

// Single words, so a name that merely contains another one needs an entry of its own.
inline constexpr QStringView providers[] = {u"openai",  u"anthropic", u"xai",    u"chatgpt",   u"gpt",  u"gemini",
                                            u"copilot", u"nvidia",    u"google", u"microsoft", u"apple"};

// Several of these are just as common in talk about one's own code, as in "compare the two
// branches" or "release the build". The list tells what is asked, not about whom; the names for
// that are in `providers`.
inline constexpr QStringView productQuestions[] = {
    u"whats",      u"what does",          u"cost",       u"costs",    u"price",    u"plans",
    u"pro plan",   u"max plan",           u"offer",      u"offers",   u"released", u"release",
    u"coming out", u"come out",           u"who makes",  u"who owns", u"compare",  u"versus",
    u"vs",         u"difference between", u"better than"};

// Signs that the question concerns the user's own work. The pairs with "we" and "i" are narrower
// than the pronouns alone: "did we" is found in "what did we change", but nothing here is found in
// "can we expect snow".
inline constexpr QStringView ownWork[] = {u"session",    u"sessions", u"my agent",  u"my agents",  u"our agents",
                                          u"project",    u"projects", u"repo",      u"repository", u"codebase",
                                          u"branch",     u"commit",   u"island",    u"brillhaven", u"did we",
                                          u"have we",    u"are we",   u"should we", u"did i",      u"have i",
                                          u"working on", u"doing",    u"our",       u"my app",     u"my code"};

// Phrases that ask for a look back without any further hint. They may stand inside a longer
// question: "what did we do" is also part of "what did we do about the login". "todays" is
// "today's" without its apostrophe.
inline constexpr QStringView recaps[] = {u"recap",
                                         u"catch me up",
                                         u"catch up on what",
                                         u"what did we do",
                                         u"what did i do",
                                         u"what have we done",
                                         u"what have i done",
                                         u"what we did",
                                         u"what i did",
                                         u"what did we get done",
                                         u"what did i get done",
                                         u"what got done",
                                         u"what did we work on",
                                         u"what did i work on",
                                         u"what have we been working on",
                                         u"what have i been working on",
                                         u"what did we accomplish",
                                         u"what did i accomplish",
                                         u"what did we ship",
                                         u"what did i miss",
                                         u"summarize my day",
                                         u"summarise my day",
                                         u"summary of my day",
                                         u"summarize the day",
                                         u"summarize today",
                                         u"summarise today",
                                         u"summary of today",
                                         u"summarize my week",
                                         u"summarise my week",
                                         u"summarize the week",
                                         u"summary of the week",
                                         u"daily summary",
                                         u"weekly summary",
                                         u"how did today go",
                                         u"how did the day go",
                                         u"todays work",
                                         u"todays progress"};

// Spans of time without a request. "today" as a whole word isn't found in "todays", which is why
// `recaps` has entries for that form.
inline constexpr QStringView recapTimes[] = {u"today", u"this morning", u"this afternoon", u"this week", u"past week"};

// Looser than `recaps`: "what did we" is the start of several phrases there and fits any verb
// after it. "what happened today" holds an entry of this list and one of `recapTimes`, but none of
// `recaps`.
inline constexpr QStringView workDone[] = {u"what happened", u"what changed", u"what have we",
                                           u"what did we",   u"what have i",  u"what did i",
                                           u"got done",      u"worked on",    u"progress"};

// Things other than work that somebody may want summed up, as in "what happened in this episode".
// Apart from "emails" only the singular is listed, so "videos" isn't covered.
inline constexpr QStringView otherSubjects[] = {u"article", u"video",    u"movie",   u"episode", u"book",
                                                u"chapter", u"game",     u"meeting", u"email",   u"emails",
                                                u"mail",    u"calendar", u"page",    u"thread",  u"file"};

// Tells a week from a day. "this week" contains "week", but "weekly" is a different whole word and
// needs its own entry.
inline constexpr QStringView weeks[] = {u"week", u"weeks", u"weekly", u"seven days", u"7 days"};

// The words of a phrase have to follow each other, so "new project" isn't found in "new side
// project" and both are listed. The six phrases from "what should we build" to "what to build" are
// repeated in `ideaRequests`, because they name something new and ask for ideas at once; a change
// to one belongs in both lists.
inline constexpr QStringView newProjects[] = {u"new project",
                                              u"new projects",
                                              u"new side project",
                                              u"new app idea",
                                              u"new idea",
                                              u"new ideas",
                                              u"project idea",
                                              u"project ideas",
                                              u"app idea",
                                              u"app ideas",
                                              u"startup idea",
                                              u"startup ideas",
                                              u"what should we build",
                                              u"what should i build",
                                              u"what could we build",
                                              u"what could i build",
                                              u"what can we build",
                                              u"what to build",
                                              u"something new to build",
                                              u"build something new",
                                              u"start something new",
                                              u"next project",
                                              u"greenfield"};

/// With these somebody wants ideas, whatever they are to be about.
inline constexpr QStringView ideaRequests[] = {u"give",
                                               u"suggest",
                                               u"brainstorm",
                                               u"need",
                                               u"propose",
                                               u"pitch",
                                               u"what should we build",
                                               u"what should i build",
                                               u"what could we build",
                                               u"what could i build",
                                               u"what can we build",
                                               u"what to build"};

// Requests to decide what comes next. Most are whole clauses, which rarely turn up by chance;
// shorter names for a plan, such as "roadmap", are kept apart in `planNames`. "what should we do"
// also begins "what should we do about this error", so a match doesn't show that the question ends
// there.
inline constexpr QStringView plans[] = {u"what should we do",
                                        u"what should i do next",
                                        u"what should we work on",
                                        u"what should i work on",
                                        u"what should we focus on",
                                        u"what should i focus on",
                                        u"what should we tackle",
                                        u"what should i tackle",
                                        u"what to work on",
                                        u"whats left to do",
                                        u"make a plan",
                                        u"give me a plan",
                                        u"draft a plan",
                                        u"come up with a plan",
                                        u"whats the plan",
                                        u"improvement plan",
                                        u"plan the next",
                                        u"plan out",
                                        u"prioritize",
                                        u"prioritise",
                                        u"how can we improve",
                                        u"how should we improve",
                                        u"what should we improve",
                                        u"what would you improve",
                                        u"where do we go from here"};

/// Things may be called so too: "the next steps button is disabled".
inline constexpr QStringView planNames[] = {u"whats next", u"what next", u"next step", u"next steps", u"next move",
                                            u"next moves", u"roadmap",   u"road map",  u"priorities"};

// Very short requests for the list of sessions. Words like "status" and "agents" are part of many
// longer questions, "status of the build" for one, so finding them there says little.
inline constexpr QStringView bareOverviews[] = {
    u"status",        u"sessions",         u"my sessions", u"agents",         u"my agents",       u"overview",
    u"status update", u"whats the status", u"whats open",  u"whats going on", u"whats happening", u"whats active"};

// These contain "status" or speak of a state, but of something other than the sessions: "git
// status" holds the "status" of `bareOverviews` and `stateQuestions`, and this list tells the two
// meanings apart.
inline constexpr QStringView otherStates[] = {u"git status",   u"repo status", u"repository status",
                                              u"working tree", u"uncommitted", u"status of the plan",
                                              u"quota status"};

// Phrases clear enough to be recognised inside a longer question. "whos waiting" and "who is
// waiting" are both listed, since only "whats" also stands for its long form.
inline constexpr QStringView overviews[] = {u"session status",         u"sessions status",    u"agent status",
                                            u"session overview",       u"whats running",      u"anything running",
                                            u"whats on the island",    u"whats on my island", u"what do i have open",
                                            u"what do i have running", u"who needs me",       u"whos waiting",
                                            u"who is waiting"};

// "agents" counts only with a word before it that points to the running ones, so "user agents"
// isn't covered. The singular "session" is left out as well.
inline constexpr QStringView sessionWords[] = {u"sessions",       u"my agents",     u"the agents",  u"which agents",
                                               u"what agents",    u"any agents",    u"many agents", u"coding agents",
                                               u"running agents", u"active agents", u"open agents"};

// What may be asked about the sessions, in words far too common to mean anything alone. "which
// agents are idle" holds "which" and "idle" from here and "which agents" from `sessionWords`.
inline constexpr QStringView stateQuestions[] = {
    u"list",    u"show", u"which",  u"how many", u"any",  u"status",  u"overview", u"doing",   u"up to",
    u"running", u"open", u"active", u"busy",     u"idle", u"waiting", u"describe", u"how are", u"do i have"};

/// With the names of the agents, all that a question for the list of sessions is made of.
inline constexpr QStringView overviewWords[] = {
    u"a",        u"about",     u"active",   u"agent",     u"agents",   u"all",  u"an",      u"and",      u"any",
    u"anything", u"are",       u"at",       u"attention", u"busy",     u"can",  u"code",    u"coding",   u"could",
    u"current",  u"currently", u"describe", u"do",        u"doing",    u"for",  u"give",    u"going",    u"have",
    u"hello",    u"hey",       u"hi",       u"how",       u"i",        u"idle", u"in",      u"input",    u"is",
    u"island",   u"know",      u"list",     u"live",      u"many",     u"me",   u"moment",  u"my",       u"need",
    u"needs",    u"now",       u"of",       u"ok",        u"okay",     u"on",   u"open",    u"or",       u"our",
    u"overview", u"please",    u"quick",    u"right",     u"running",  u"see",  u"session", u"sessions", u"show",
    u"so",       u"status",    u"still",    u"tell",      u"terminal", u"that", u"the",     u"there",    u"to",
    u"up",       u"us",        u"vessa",    u"ilvane",    u"waiting",  u"want", u"we",      u"what",     u"whats",
    u"which",    u"who",       u"whos",     u"would",     u"you"};

/// Questions of a programmer that merely share words with those about the day or the projects.
inline constexpr QStringView generalQuestions[] = {u"how do i",     u"how do you", u"how can i", u"how would i",
                                                   u"how should i", u"how to",     u"recap how", u"do wrong",
                                                   u"did wrong",    u"whats a",    u"whats an"};

// Verbs that tell somebody to act rather than to report. Only the base form is listed, so "what
// was fixed" doesn't hold "fix". "have" also occurs in plain questions like "what do i have open",
// so a match alone doesn't prove an order.
inline constexpr QStringView orders[] = {u"send",   u"ask",    u"have",     u"run",    u"commit", u"push",
                                         u"stash",  u"revert", u"delete",   u"remove", u"close",  u"kill",
                                         u"stop",   u"fix",    u"write",    u"create", u"make",   u"add",
                                         u"remind", u"set",    u"continue", u"resume", u"carry",  u"keep"};

// Signs that the question is about files. The endings "md", "txt" and "json" are words of their
// own only where the dot counts as a break, as in "notes.md".
inline constexpr QStringView fileWords[] = {u"file", u"files", u"folder", u"folders", u"directory", u"readme",
                                            u"md",   u"txt",   u"json",   u"grep",    u"search"};

// Many of these end in a preposition, after which a name is to be expected: "whats the status of
// shop" asks about one project, while the shorter "whats the status" stands in `bareOverviews`.
inline constexpr QStringView workInProgress[] = {
    u"are we working on",     u"am i working on",      u"were we working on",
    u"was i working on",      u"working on right now", u"where did we leave off",
    u"where did i leave off", u"where were we",        u"what are we building",
    u"recent changes",        u"what changed in",      u"whats the status of",
    u"whats the status on",   u"progress on",          u"going on in",
    u"going on with",         u"happening in"};

// Words for a project or session that is not called by its name. "app", "agent" and the bare
// "repository" appear only with a word such as "my" or "this" before them, so "the repository
// pattern" isn't covered.
inline constexpr QStringView projectWords[] = {
    u"project",        u"projects",        u"repo",       u"repos",       u"codebase",     u"my repository",
    u"our repository", u"this repository", u"my session", u"my sessions", u"this session", u"that session",
    u"last session",   u"the sessions",    u"the app",    u"this app",    u"my app",       u"our app",
    u"the agent",      u"my agent",        u"my agents",  u"brillhaven"};

// What an agent may be doing or may have done. Each form of a verb has its own entry, as "said"
// and "saying" don't contain "say" as a whole word.
inline constexpr QStringView agentWork[] = {u"doing",  u"working on", u"up to",   u"say",    u"said",
                                            u"saying", u"done",       u"did",     u"finish", u"finished",
                                            u"stuck",  u"status",     u"waiting", u"found",  u"changed"};

// Openings of a question, yes-or-no ones included. "is the agent stuck" holds "is" from here, "the
// agent" from `projectWords` and "stuck" from `agentWork`.
inline constexpr QStringView questionWords[] = {u"what", u"whats", u"how", u"hows", u"why", u"is", u"has", u"did"};

// Asks what something is or how it stands. The bare "what" is left out, so "what time" isn't
// covered. "hows" and "how is" are separate entries, unlike "whats", which covers both forms.
inline constexpr QStringView contentQuestions[] = {
    u"whats",   u"what does", u"what did",  u"what has",  u"what are", u"what was", u"tell me about",
    u"explain", u"describe",  u"summarize", u"summarise", u"summary",  u"overview", u"purpose",
    u"hows",    u"how is",    u"how does",  u"why did",   u"why is",   u"status"};

// For questions with the name in the middle, such as "what is shop about" or "what is shop doing":
// no fixed phrase spans the name, so the last word has to tell.
inline constexpr QStringView aboutEndings[] = {u"about", u"doing"};

} // namespace QuestionPhrases
