/*
 * Holds fixed tables of phrases, grouped by the action or the subject that they hint at. The
 * tables decide nothing themselves: they give no order of precedence and no score. They overlap,
 * so one text may hit several: "implement the plan" holds "implement" from codingDiyHints,
 * "implement the" from executeWordHints and a whole entry of pasteHints. Whoever combines them has
 * to settle which hint wins. Each entry is a view of a literal that lives as long as the program,
 * and the arrays are inline constants, so including this header in several places neither copies
 * text nor breaks the one-definition rule.
 */
#pragma once

#include <QStringView>

/// What gives an action away in a text in lower case. Only whole words match.
namespace IntentPhrases {

// Plain text that the compiler can't hold against the real tools: a tool that is renamed elsewhere
// keeps its old name here until this list is changed too. All but "bash" and "grep" contain an
// underscore, which everyday prose hardly ever does. Those two are also ordinary words in talk
// about programming, so meeting them says less about a wish to use a tool than meeting
// "read_session_logs" does.
inline constexpr QStringView catalogToolNames[] = {u"read_notch_state",
                                                   u"read_session_updates",
                                                   u"read_session_history",
                                                   u"read_day_recap",
                                                   u"continue_session",
                                                   u"list_dir",
                                                   u"read_file",
                                                   u"write_file",
                                                   u"bash",
                                                   u"grep",
                                                   u"desktop_overview",
                                                   u"list_sessions",
                                                   u"read_session_logs",
                                                   u"read_desktop",
                                                   u"create_folder",
                                                   u"list_open_windows",
                                                   u"open_app",
                                                   u"open_path",
                                                   u"reveal_in_finder",
                                                   u"open_terminal",
                                                   u"open_grok",
                                                   u"open_agent",
                                                   u"notes_create",
                                                   u"notes_search",
                                                   u"notes_open",
                                                   u"mail_compose",
                                                   u"mail_list",
                                                   u"mail_open",
                                                   u"email_automation_list",
                                                   u"email_automation_upsert",
                                                   u"email_automation_scan",
                                                   u"calendar_list",
                                                   u"calendar_events",
                                                   u"calendar_create",
                                                   u"calendar_open",
                                                   u"run_agent_task",
                                                   u"organize_sessions",
                                                   u"arrange_terminals",
                                                   u"mac_labels",
                                                   u"mac_ax_snapshot",
                                                   u"mac_click_label",
                                                   u"mac_set_field",
                                                   u"mac_verify",
                                                   u"media_transport",
                                                   u"ensure_media_playing",
                                                   u"desktop_task"};

// Short and long forms stand side by side: "explain this tweet" already contains "this tweet", so
// for a plain yes or no the short entry settles it, and taking out only the long one changes
// nothing. "What's on screen" and "what is on screen" share no such core and both are needed. The
// apostrophe is the straight one, and a curly one makes a different string.
inline constexpr QStringView screenHints[] = {u"on my screen",      u"look at my screen",  u"what's on screen",
                                              u"what is on screen", u"click on",           u"this tweet",
                                              u"the tweet",         u"explain this tweet", u"this post",
                                              u"this page",         u"this tab",           u"what am i looking at"};

// "Scaffold" is in codingDiyHints as well, so a text with that word hints at both. "Multi-step" is
// spelled with its hyphen: "multi step" is another string and not in the table.
inline constexpr QStringView runAgentHints[] = {u"run agent", u"delegate to", u"scaffold", u"multi-step",
                                                u"unattended"};

// Many entries end in "in grok" or "with grok", which are entries too. "Open the folder in grok"
// is therefore found three times over, by itself, by "folder in grok" and by "in grok". Take care
// with the short ones: without "in grok", a text such as "try that in grok" would no longer be
// found here. "In a grok" and "into grok" don't contain it as whole words and need entries of
// their own.
inline constexpr QStringView grokOpenHints[] = {u"open grok",
                                                u"grok terminal",
                                                u"in a grok",
                                                u"with grok",
                                                u"launch grok",
                                                u"start grok",
                                                u"run grok",
                                                u"grok cli",
                                                u"open that in grok",
                                                u"open it in grok",
                                                u"open this in grok",
                                                u"in grok",
                                                u"into grok",
                                                u"using grok",
                                                u"folder in grok",
                                                u"folder with grok",
                                                u"project in grok",
                                                u"project with grok",
                                                u"open folder in grok",
                                                u"open the folder in grok",
                                                u"open a folder in grok"};

// Whole words make the singular and the plural two different entries, hence both "recommendation"
// and "recommendations". The single words here are broad: "execute" fits a plan as well as an SQL
// statement, and "implement the" leaves its object open. The narrower wordings, such as "execute
// the plan" or "your suggestion", are in pasteHints.
inline constexpr QStringView executeWordHints[] = {u"execute",        u"implement that",  u"implement the",
                                                   u"recommendation", u"recommendations", u"suggestions"};

// The words have to follow each other exactly as written: "tile my terminals" is found, "tile all
// my terminals" is not. A new wording thus needs its own entry, as does another spelling, which is
// why "organize my sessions" and "organise my sessions" both appear. The entries without a verb,
// such as "sessions on screen", also catch their longer neighbours like "put my sessions on
// screen".
inline constexpr QStringView arrangeHints[] = {
    u"arrange terminals",    u"arrange my terminals", u"tile terminals",
    u"tile my terminals",    u"separate tabs",        u"different windows",
    u"split tabs",           u"tabs into windows",    u"split screen my",
    u"grid of terminals",    u"terminals in a grid",  u"organize my sessions",
    u"organise my sessions", u"organize sessions",    u"put my sessions on screen",
    u"sessions on screen",   u"agents on screen",     u"put my agents on screen",
    u"tile my agents",       u"tile my sessions",     u"organize my agents",
    u"spread my terminals"};

// Web addresses, folders and files share this table, so a hit tells that something is to be opened
// but not of which kind. "Open http" and "open https" are both listed because the first is no
// whole-word match for the second. "Downloads folder" and its like have no verb and are found in a
// mere remark about the folder too.
inline constexpr QStringView pathOpenHints[] = {
    u"open website",      u"open the website", u"open the site",     u"open this site",  u"open the link",
    u"open link",         u"open url",         u"go to http",        u"open http",       u"open https",
    u"open www.",         u"show website",     u"open folder",       u"open the folder", u"open this folder",
    u"open that folder",  u"open file",        u"open the file",     u"open this file",  u"open downloads",
    u"open desktop",      u"open documents",   u"open my downloads", u"open my desktop", u"open my documents",
    u"downloads folder",  u"desktop folder",   u"documents folder",  u"show in finder",  u"reveal in finder",
    u"show me the folder"};

// The bare word "notes" is left out: "read the release notes" holds none of these entries, whereas
// "search my notes" does.
inline constexpr QStringView notesHints[] = {u"apple notes", u"my notes", u"in notes", u"note titled"};

// As raw text "mail to" is part of "email to", but as whole words it is not, so each needs its
// entry. "Email" alone is missing, which keeps "validate the email field" from matching.
inline constexpr QStringView mailHints[] = {u"my inbox", u"email to", u"mail to"};

// The word "calendar" counts only with a neighbour: "my calendar" is an entry, "a calendar widget"
// is not. The single words that may go with it are in calendarWords.
inline constexpr QStringView calendarHints[] = {u"my calendar",     u"my schedule",     u"google calendar",
                                                u"upcoming events", u"calendar events", u"set a reminder for"};

inline constexpr QStringView pasteHints[] = {u"paste into",
                                             u"paste this",
                                             u"paste that",
                                             u"paste it",
                                             u"in cursor",
                                             u"hand off",
                                             u"handoff",
                                             u"continue session",
                                             u"resume session",
                                             u"execute that",
                                             u"execute it",
                                             u"execute this",
                                             u"execute the plan",
                                             u"execute your plan",
                                             u"execute my plan",
                                             u"execute the changes",
                                             u"execute your changes",
                                             u"run the plan",
                                             u"do the plan",
                                             u"implement the plan",
                                             u"implement that plan",
                                             u"do it",
                                             u"do that",
                                             u"do this",
                                             u"do all that",
                                             u"do all of that",
                                             u"do all of it",
                                             u"you do it",
                                             u"you do that",
                                             u"you do all",
                                             u"you handle it",
                                             u"go ahead",
                                             u"go for it",
                                             u"ship it",
                                             u"ship that",
                                             u"make it so",
                                             u"just do it",
                                             u"get it done",
                                             u"carry it out",
                                             u"carry that out",
                                             u"run with it",
                                             u"take it away",
                                             u"have at it",
                                             u"i execute",
                                             u"ill execute",
                                             u"i'll execute",
                                             u"i will execute",
                                             u"execute in",
                                             u"do that in",
                                             u"do it in",
                                             u"run that in",
                                             u"in that session",
                                             u"in this session",
                                             u"in the session",
                                             u"in grok",
                                             u"in grog",
                                             u"in groc",
                                             u"in claude",
                                             u"in vaviru",
                                             u"in codex",
                                             u"in pi",
                                             u"in opencode",
                                             u"your recommendation",
                                             u"your recommendations",
                                             u"your suggestion",
                                             u"your suggestions",
                                             u"execute your",
                                             u"execute the recommendation",
                                             u"execute the suggestion",
                                             u"do your recommendation",
                                             u"apply your recommendation",
                                             u"run your recommendation",
                                             u"continue with that",
                                             u"continue that work",
                                             u"keep going on"};

// Entries such as "debug the", "patch the" and "hook up the" stop before their object, so that
// whatever follows is accepted. "Refactor" doesn't cover "refactoring" when whole words are
// compared, and "landing page", "landing-page", "homepage" and "home page" are likewise distinct
// strings. "Implement" stands alone and thus also hits "implement the plan", which pasteHints
// claims too: the two tables can't be told apart by that word.
inline constexpr QStringView codingDiyHints[] = {
    u"implement",         u"refactor",        u"refactoring",      u"fix the bug",         u"fix a bug",
    u"fix this bug",      u"write code",      u"write a function", u"add a function",      u"add a feature",
    u"build the feature", u"code this",       u"code that",        u"write unit",          u"add tests",
    u"edit the code",     u"change the code", u"ship the fix",     u"debug this",          u"debug the",
    u"wire up",           u"hook up the",     u"pull request",     u"open a pr",           u"commit this",
    u"edit the file",     u"fix the file",    u"patch the",        u"type into the agent", u"landing page",
    u"landing-page",      u"marketing site",  u"marketing page",   u"home page",           u"homepage",
    u"web page",          u"webpage",         u"html page",        u"build a website",     u"make a website",
    u"create a website",  u"build a site",    u"make a site",      u"create a site",       u"build a page",
    u"make a page",       u"create a page",   u"design a page",    u"build an app",        u"make an app",
    u"create an app",     u"scaffold"};

// The blank at the end belongs to each entry: "build a website" contains "build ", but "building a
// website" doesn't. On their own these verbs prove little, as "make " is also in "make it so".
// They gain meaning next to one of webBuildNouns: "make me a website" holds "make " and "website"
// but none of the fixed phrases in codingDiyHints.
inline constexpr QStringView webBuildVerbs[] = {u"build ", u"make ", u"create ", u"design ", u"ship ", u"code "};

// Mind the leading blank in " webpage" and " homepage": the word has to come after another one, so
// a text that starts with "homepage" doesn't contain the entry. "Landing" lacks its "page" and
// thereby covers "landing page" and "landing-page" alike.
inline constexpr QStringView webBuildNouns[] = {u"landing",  u"website",  u"web site",
                                                u" webpage", u"web page", u" homepage"};

// The blanks set the limits. Without the one in front, " a " would also be found at the end of
// "data "; "for " and "the " have none in front and can therefore begin a text.
inline constexpr QStringView pageQualifiers[] = {u"for ", u"the ", u" a "};

// "Write_file" is the tool's own name, also listed in catalogToolNames, so naming the tool counts
// like asking for a file in words.
inline constexpr QStringView writeHints[] = {u"write a file", u"create a file", u"write_file"};

// All are singular. A search for substrings finds "folder" in "folders", a comparison of whole
// words doesn't, so the way of matching decides whether the plurals count.
inline constexpr QStringView localPlaceWords[] = {u"download", u"desktop", u"document", u"folder", u"finder"};

inline constexpr QStringView webHostMarks[] = {u".com", u".org", u".io", u".dev", u".net", u"www."};

// Far too common to mean anything alone: "open" is just as much in "open grok". They make sense
// only once a calendar has been named. "What's" and "whats" are both here to cover the missing
// apostrophe.
inline constexpr QStringView calendarWords[] = {u"open",   u"list",   u"event", u"schedule",
                                                u"google", u"what's", u"whats", u"show"};

} // namespace IntentPhrases
