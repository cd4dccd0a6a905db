#include "Sessions/AgentWorkspacePolicy.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

constexpr QStringView newWindowPhrases[] = {u"new terminal", u"new session", u"fresh session", u"new window",
                                            u"open a new"};
constexpr QStringView executePhrases[] = {u"execute",
                                          u"implement",
                                          u"do it",
                                          u"do that",
                                          u"do this",
                                          u"do all",
                                          u"go ahead",
                                          u"ship it",
                                          u"carry it out",
                                          u"get it done",
                                          u"your recommendation",
                                          u"your recommendations",
                                          u"your suggestion",
                                          u"your suggestions",
                                          u"the recommendation",
                                          u"the plan",
                                          u"that plan",
                                          u"your plan",
                                          u"continue the",
                                          u"in this session",
                                          u"in that session",
                                          u"in the session",
                                          u"paste into"};

// Each pattern takes a whole sentence. One that only holds such words asks for work: "the runner must set the working
// directory to build", "the list stays empty when I open the project page".
const QString folderNoun =
    uR"((?:project|folder|directory|repo|repository|codebase|workspace)(?:\s+(?:folder|directory))?)"_s;
const QString workingFolder = uR"((?:working\s+directory|current\s+directory|cwd|project\s+folder))"_s;
const QString workspace = u"(?:workspace|%1)"_s.arg(workingFolder);
const QString article = uR"((?:(?:the|this|that|my|our|your|its|a|an|new|fresh|current|session['’]?s?)\s+){0,3})"_s;
const QString place = uR"((?:`[^`]+`|"[^"]+"|'[^']+'|[~/]\S*|[\w.+-]+(?:\s+(?!in\b|with\b|as\b)[\w.+-]+){0,2}))"_s;
const QString path = uR"((?:`[^`]+`|"[^"]+"|'[^']+'|[~/]\S*))"_s;

/// Made at its first use: it takes the names from the agents' records.
const QString &agent()
{
    static const auto &pattern =
        *new QString(uR"((?:%1|open grok|terminal|agent)(?:\s+(?:code|cli|agent|terminal|session|window|tab))*)"_s.arg(
            LiveAgentKinds::anyName()));
    return pattern;
}

QRegularExpression sentence(const QString &command)
{
    const QString lead = uR"((?:(?:hey|hi|ok|okay|please|now|then|and|just|vessa|brillhaven|can\s+you|could\s+you|)"
                         uR"(would\s+you|will\s+you|let['’]?s|i\s+want\s+you\s+to)[\s,]+)*)"_s;
    return Expression::compile(uR"((?i)^%1(?:%2)(?:,?\s+(?:please|now|first|for\s+me))*$)"_s.arg(lead, command));
}

const QString opening =
    uR"((?:open|bring\s+up|pull\s+up)\s+)"
    uR"((?:%1(?:%2\s+)?%3(?:\s+(?:(?:called|named)\s+%2|%4))?|%4))"_s.arg(article, place, folderNoun, path);

/// "Open the lantern project in Claude", "open a new Claude in ~/code/lantern".
bool opensFolderInAgent(const QString &text)
{
    static const auto &inAgent =
        *new QRegularExpression(sentence(uR"(%1\s+(?:in|with|using|inside)\s+%2%3(?:\s+and\s+%4)?)"_s.arg(
            opening, article, agent(),
            uR"((?:set|use|make)\s+(?:it|this|that)\s+(?:as\s+)?)"_s + article + workspace)));
    static const auto &agentThere = *new QRegularExpression(
        sentence(uR"((?:open|launch|start)\s+(?:up\s+)?%1%2\s+(?:in|at|for)\s+%1(?:%3|(?:%4\s+)?%5))"_s.arg(
            article, agent(), path, place, folderNoun)));
    return text.contains(inAgent) || text.contains(agentThere);
}

/// "Set it as the working directory", "open the project folder ~/code/lantern".
bool switchesWorkspace(const QString &text)
{
    // "Update the workspace" and "switch the workspace to pnpm" ask for work.
    static const auto &change = *new QRegularExpression(sentence(
        uR"((?:switch|change|set)\s+%1(?:workspace(?:\s+(?:to|as|at)\s+%2)?|%3(?:\s+(?:to|as|at)\s+%1%4)?))"_s.arg(
            article, path, workingFolder, place)));
    static const auto &make = *new QRegularExpression(
        sentence(uR"((?:set|use|make)\s+(?:it|this|that|%1)?\s*(?:folder\s+|project\s+)?(?:as\s+)?%2%3)"_s.arg(
            path, article, workspace)));
    static const auto &open = *new QRegularExpression(sentence(
        uR"(open\s+(?:the\s+)?project\s+folder(?:\s+%1)?(?:\s+and\s+(?:set|use|make)\s+it\s+(?:as\s+)?%2%3)?)"_s.arg(
            path, article, workspace)));
    return text.contains(change) || text.contains(make) || text.contains(open);
}

QStringList sentencesOf(const QString &text)
{
    static const Expression end(uR"([.!?;…]+(?=\s|$)|\n|⏎)");
    QStringList sentences;
    for (const QString &each : text.split(end)) {
        if (const QString words = each.simplified(); !words.isEmpty())
            sentences << words;
    }
    return sentences;
}

} // namespace

bool AgentWorkspacePolicy::looksLikeWorkspaceSwitchRequest(const QString &text)
{
    const QStringList sentences = sentencesOf(text);
    return !sentences.isEmpty() && std::ranges::all_of(sentences, switchesWorkspace);
}

bool AgentWorkspacePolicy::looksLikeOpenFolderInAgentOnly(const QString &text)
{
    const QStringList sentences = sentencesOf(text);
    return std::ranges::any_of(sentences, opensFolderInAgent)
        && std::ranges::all_of(sentences,
                               [](const QString &each) { return opensFolderInAgent(each) || switchesWorkspace(each); });
}

bool AgentWorkspacePolicy::looksLikeExecuteHandoff(const QString &text)
{
    static const auto &sentToAgent =
        *new QRegularExpression(Expression::compile(uR"(\bsend to (?:%1)\b)"_s.arg(LiveAgentKinds::anyName())));
    const QString lower = text.toLower();
    return !looksLikeOpenFolderInAgentOnly(lower) && !Text::containsAny(lower, newWindowPhrases)
        && (std::ranges::any_of(executePhrases,
                                [&lower](QStringView phrase) { return Text::containsWord(lower, phrase); })
            || lower.contains(sentToAgent));
}
