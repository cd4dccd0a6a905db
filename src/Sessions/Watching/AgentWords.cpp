#include "Sessions/Watching/AgentWords.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <ranges>

// clang-format off
constexpr QStringView requests[] = {
    u"pick one", u"choose one", u"reply with", u"please confirm", u"need your input", u"need you to", u"your choice",
    u"question for you", u"tell me which", u"let me know which"};
constexpr QStringView failurePhrases[] = {
    u"ci failed", u"build failed", u"tests failed", u"test failed", u"workflow failed", u"checks failed", u"❌",
    u"failure:", u"error: process completed with exit code"};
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
    // More may follow: "Shall I push? All tests pass."
    static const Expression question(
        uR"(\b(?:which (?:one|folder|file)|do you want me to|(?:shall|should) i|before i continue|approve)\b[^.!?\v]*\?)");
    return !closingQuestion(words).isEmpty() || words.contains(question) || Text::containsAny(words, requests)
        || (words.contains(u'?') && hasChoiceListQuestion(words));
}

QString AgentWords::askingLine(const QString &text)
{
    const QStringList all = text.trimmed().split(u'\n');
    QStringList lines = all;
    lines.removeIf([](const QString &line) { return line.trimmed().isEmpty() || beginsWithListItem(line.trimmed()); });
    // "Shall I push it?" is often followed by what happens then.
    const auto asking = std::ranges::find_if(lines.rbegin(), lines.rend(), looksLikeUserBlockingQuestion);
    return asking != lines.rend() ? *asking : lines.value(lines.size() - 1, all.constLast());
}

AgentWords::CIResult AgentWords::detectCI(const QString &text)
{
    // The last sentence about it tells how it stands, but a failure that more follows on may be mended.
    static const Expression sentenceEnd(uR"([.!?…]\s+|\n\s*\n)");
    const QStringList sentences = text.toLower().trimmed().split(sentenceEnd);
    for (const QString &sentence : sentences | std::views::reverse) {
        if (Text::containsAny(sentence, failurePhrases))
            return &sentence == &sentences.constLast() ? CIResult::Failed : CIResult::Unknown;
        if (Text::containsAny(sentence, successPhrases))
            return CIResult::Passed;
    }
    return CIResult::Unknown;
}
