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

bool TurnTextPolicy::looksLikeHostHardwareQuery(const WholeCommand &command)
{
    if (!command.mentions({u"ram", u"memory", u"spec", u"hardware", u"chip", u"cpu", u"processor", u"mac", u"computer",
                           u"laptop", u"pc", u"host"}))
        return false;
#define MACHINE "(?:mac|computer|machine|laptop|pc|box|host|system)"
#define SHOW "(?:show|tell|give)(?: me)? "
#define WHAT "what(?:'?s| is| are) "
#define PART "(?:ram|memory|chip|cpu|processor|hardware)"
    static const Expression forms[] = {
        // "The specs" alone may be the project's.
        Expression(uR"((?i)^(?=.*\b(?:my|this|hardware|)" MACHINE ")\\b)(?:" SHOW "|" WHAT
                   ")?(?:(?:the|my|this|our|all) )*(?:" MACHINE
                   R"((?:'?s)? )?(?:(?:hardware|system) )?specs(?: (?:of|for) (?:this|my) )" MACHINE ")?(?: again)?$"),
        Expression(uR"((?i)^(?:)" SHOW "|" WHAT ")(?:my|this) (?:" MACHINE "(?:'?s)? )?" PART "$"),
        Expression(uR"((?i)^)" WHAT "my " MACHINE "$"),
        Expression(uR"((?i)^(?:)" SHOW "|" WHAT ")?(?:the |my )?host hardware$"),
        Expression(
            uR"((?i)^how much (?:ram|memory)$|^how much (?:ram|memory) (?:do (?:i|we) have|have (?:i|we) got|is (?:there|installed)|)"
            "(?:does|is in|has) (?:this|my) " MACHINE "(?: have| got)?)"
            "(?: (?:here|in total|installed|(?:on|in) (?:this|my) " MACHINE "))?$"),
        Expression(
            uR"((?i)^what chip$|^(?:what|which) (?:chip|cpu|processor) (?:do i have|have i got|is (?:this|in here|in (?:this|my) )" MACHINE
            ")|does (?:this|my) " MACHINE " have|am i (?:on|using|running))(?: (?:on|in) (?:this|my) " MACHINE ")?$"),
        Expression(uR"((?i)^(?:what|which) )" MACHINE " (?:am i (?:on|using|running)|is this|do i have)$"),
        Expression(uR"((?i)^remember my (?:specs|hardware|)" MACHINE "(?:'?s)?(?: specs)?)$"),
    };
#undef SHOW
#undef WHAT
#undef PART
#undef MACHINE
    return std::ranges::any_of(forms, [&command](const Expression &form) { return command.is(form); });
}

bool TurnTextPolicy::fitsAShortcut(const QString &text, const QString &assistantName)
{
    // "How do I verify this?" wants to be told how.
    static const Expression question(
        uR"((?i)^(?:how|why|when|where|who|explain|should|what (?:does|did|do|would|is this))\b)");
    static const Expression gap(uR"([^\p{L}\p{N}]+)");
    const WholeCommand command(text, assistantName);
    if (looksLikeHostHardwareQuery(command))
        return true;
    constexpr qsizetype longestShortcut = 200;
    if (command.text().isEmpty() || command.text().size() > longestShortcut || command.text().contains(question))
        return false;
    return std::ranges::all_of(
        command.text().toLower().remove(u'\'').split(gap, Qt::SkipEmptyParts), [](const QString &word) {
            return Text::isAmong(word, ShortcutWords::common) || Text::isAmong(word, ShortcutWords::lastAnswer);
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
