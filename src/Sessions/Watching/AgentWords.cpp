#include "Sessions/Watching/AgentWords.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <ranges>

// clang-format off
constexpr QStringView busyPhrases[] = {
    u"waiting for tool", u"waiting for process", u"waiting for lock", u"waiting for network",
    u"waiting for response from", u"tool_result", u"tool call", u"i'll keep", u"i will keep", u"still working",
    u"in progress", u"queued", u"running tests", u"compiling", u"downloading"};
constexpr QStringView askingPhrases[] = {
    u"which one", u"pick one", u"choose one", u"reply with", u"please confirm", u"need your input", u"need you to",
    u"do you want me to", u"shall i ", u"should i ", u"your choice", u"approve?", u"before i continue",
    u"question for you", u"what should i", u"which folder", u"which file", u"tell me which", u"let me know which"};
constexpr QStringView failurePhrases[] = {
    u"ci failed", u"build failed", u"tests failed", u"test failed", u"workflow failed", u"checks failed", u"❌",
    u"failure:", u"error: process completed with exit code", u"failing tests", u"red build"};
constexpr QStringView successPhrases[] = {
    u"ci passed", u"build passed", u"tests passed", u"all checks passed", u"workflow succeeded", u"green build",
    u"✅ all tests"};
// clang-format on

static bool questionAddressesUser(const QString &question)
{
    return !question.contains(u"waiting for")
        && (Text::containsAny(question, {u"your", u"should", u"want", u"prefer", u"ok to", u"alright"})
            || Text::containsWord(question, u"you") || Text::containsWord(question, u"i"));
}

/// The last sentence if it is a question: "shall i push?" of "all tests pass. shall i push?".
static QString closingQuestion(const QString &text)
{
    static const Expression question(uR"((?<![^.!?:\v])([^.!?:\v]*+\?)[\s*_"'”’)]*+$)");
    return question->match(text).captured(1);
}

/// Also for a list within one line, "1) red 2) blue".
static bool beginsWithListItem(const QString &text)
{
    // "1. red", "2) blue", "- green"
    static const Expression listItem(uR"(^(?:\d+[.)]|[-*])\s+\S)");
    return listItem->match(text).hasMatch();
}

/// Whether the text ends in a question to the user and the options for it.
static bool hasChoiceListQuestion(const QString &text)
{
    static const Expression lineBreak(uR"(\v)");
    const QStringList lines = text.split(lineBreak);
    bool optionsFollow = false;
    for (const QString &untrimmed : lines | std::views::reverse) {
        const QString line = untrimmed.trimmed();
        if (line.isEmpty())
            continue;
        if (const qsizetype end = line.indexOf(u'?') + 1; end > 0 && questionAddressesUser(line.first(end))) {
            const QString rest = line.sliced(end).trimmed();
            if (rest.isEmpty() ? optionsFollow : beginsWithListItem(rest))
                return true;
        }
        if (!beginsWithListItem(line))
            return false;
        optionsFollow = true;
    }
    return false;
}

bool AgentWords::looksLikeUserBlockingQuestion(const QString &text)
{
    const QString words = text.trimmed().toLower();
    if (!Text::isLongerThan(words, 11))
        return false;
    const QString question = closingQuestion(words);
    if (!question.isEmpty() && questionAddressesUser(question))
        return true;
    return !Text::containsAny(words, busyPhrases)
        && (!question.isEmpty() || Text::containsAny(words, askingPhrases)
            || (words.contains(u'?') && hasChoiceListQuestion(words)));
}

QString AgentWords::lastLineBeforeOptions(const QString &text)
{
    const QStringList lines = text.trimmed().split(u'\n');
    for (const QString &line : lines | std::views::reverse) {
        if (!line.trimmed().isEmpty() && !beginsWithListItem(line.trimmed()))
            return line;
    }
    return lines.constLast();
}

AgentWords::CIResult AgentWords::detectCI(const QString &text)
{
    const QString words = text.toLower();
    if (Text::containsAny(words, failurePhrases))
        return CIResult::Failed;
    return Text::containsAny(words, successPhrases) ? CIResult::Passed : CIResult::Unknown;
}
