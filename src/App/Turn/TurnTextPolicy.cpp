#include "App/Turn/TurnTextPolicy.h"

#include "App/Turn/ShortcutWords.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

bool TurnTextPolicy::isToolUnlockBanner(const QString &text)
{
    return Text::containsAny(
        text.toLower(), {u"tools unlocked", u"tool approval set to", u"tap **retry last ask**", u"tap retry last ask"});
}

bool TurnTextPolicy::isVerificationFailOnly(const QString &text)
{
    const QString lower = text.toLower();
    return (lower.contains(u"verification") && Text::containsAny(lower, {u"fail", u"needs_work", u"needs work"}))
        || Text::containsAny(lower, {u"bare assertion", u"zero commands"});
}

bool TurnTextPolicy::looksLikeHostHardwareQuery(const QString &text)
{
    static constexpr QStringView advice[] = {u"best ",    u"recommend", u"which model", u"which llm",    u"compare",
                                             u"research", u"vs ",       u" versus ",    u"should i run", u"good for"};
    static constexpr QStringView hardware[] = {
        u"system specs",         u"hardware specs",    u"how much ram",   u"what chip",     u"remember my mac",
        u"remember my computer", u"remember my specs", u"host hardware",  u"machine specs", u"what's my ram",
        u"what is my ram",       u"what's my mac",     u"what is my mac", u"my mac specs",  u"my computer specs",
        u"what machine am i",    u"what computer am i"};
    const QString lower = text.toLower();
    return !Text::containsAny(lower, advice) && Text::containsAny(lower, hardware);
}

bool TurnTextPolicy::fitsAShortcut(const QString &text, const QString &assistantName)
{
    constexpr qsizetype longestShortcut = 200;
    if (text.size() > longestShortcut)
        return false;
    const auto wordsOf = [](const QString &line) {
        static const Expression gap(uR"([^\p{L}\p{N}]+)");
        return line.toLower().remove(u'\'').remove(u'’').split(gap, Qt::SkipEmptyParts);
    };
    return std::ranges::all_of(wordsOf(text), [name = wordsOf(assistantName)](const QString &word) {
        using namespace ShortcutWords;
        return Text::isAmong(word, common) || Text::isAmong(word, lastAnswer) || Text::isAmong(word, hardware)
            || name.contains(word);
    });
}

QString TurnTextPolicy::skillStatus(const QString &skillId)
{
    static constexpr std::pair<QStringView, QStringView> statuses[] = {
        {u"travel", u"Building trip search…"}, {u"note", u"Writing note…"},
        {u"repo", u"Checking git…"},           {u"git", u"Checking git…"},
        {u"memory", u"Working memory…"},       {u"stt", u"Benchmarking STT…"}};
    for (const auto &[word, status] : statuses) {
        if (skillId.contains(word))
            return status.toString();
    }
    return u"Working…"_s;
}
