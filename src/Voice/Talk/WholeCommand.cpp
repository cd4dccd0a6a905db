/*
 * Strips names, greetings, courtesies and closing punctuation from an utterance, so that rules can
 * match the bare command. The constructor does all of this and keeps two texts, one of them also
 * without closing thanks. `match` tries the fuller text first, then the shorter, and accepts a
 * form only if it covers the whole text.
 */
#include "Voice/Talk/WholeCommand.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

// A longer utterance leaves both texts empty, and then no form matches.
constexpr qsizetype longestCommand = 2000;

static QString withoutOpening(const QString &text)
{
    // A greeting before another name needs a comma after it: "Hey Bob, " goes, "hey Bob" stays for
    // the next step.
    static const Expression greeting(
        uR"((?i)^(?:(?:hey|hi|hello|yo|ok|okay|good morning)[\s,]+)?(?:vess(?:a|el)|ilvane)\b[\s,.!:]*|^(?:hey|hi|hello|ok|okay) \w+,\s*)");
    static const Expression courtesy(
        uR"((?i)^(?:(?:hey|hi|hello|yo|ok|okay|alright|all right|so|um+|uh+|well|oh|now|then|and|also|great|cool|perfect|nice)"
        R"(|thanks|thank you|thx|please|pls|plz|kindly|just|go ahead and|(?:can|could|would|will) (?:you|u|ya)|let me (?:see|have))"
        R"(|(?:can|could|may) i (?:please )?(?:get|have|see)|i(?:'d| would) like (?:you )?to|i (?:want|need) (?:you )?to)"
        R"(|i(?:'d like| would like| want| need)(?= (?:an?|the|my|another) ))\b(?!')[\s,.!:]*)+)");
    const qsizetype name = greeting->match(text).capturedLength();
    // Both expressions are anchored to the start, so the second one runs on what the first has
    // left. A failed match has length 0 and removes nothing.
    return text.sliced(name + courtesy->match(text.sliced(name)).capturedLength());
}

static QString withoutEnding(const QString &text)
{
    // Thanks count here only after punctuation: "git status, thanks" loses them, "git status
    // thanks" keeps them for `m_withoutThanks`.
    static const Expression ending(
        uR"((?i)(?:[\s,]+(?:vess(?:a|el)|ilvane)|\s+(?:please|pls|plz)|[,.!?;]\s*(?:thanks|thank you|thx|cheers|ok|okay|will you|would you|can you|could you)(?: (?:a lot|so much|very much|in advance))?)+[\s.!?,]*$)");
    return text.first(text.size() - ending->match(text).capturedLength());
}

/// Most sentences end otherwise, and are spared the search for it.
static bool endsPolitely(const QString &text)
{
    qsizetype end = text.size();
    while (end > 0 && !text[end - 1].isLetterOrNumber())
        --end;
    qsizetype start = end;
    while (start > 0 && text[start - 1].isLetterOrNumber())
        --start;
    // These are the last words of the endings in `ending` and `thanks`, such as "lot" for "thanks
    // a lot". An ending added there needs its last word here too, or it is never looked for.
    static constexpr QStringView words[] = {u"please",  u"pls",  u"plz", u"thanks", u"you",     u"thx",   u"cheers",
                                            u"ok",      u"okay", u"lot", u"much",   u"advance", u"me",    u"quick",
                                            u"quickly", u"now",  u"can", u"vessa",  u"vessel",  u"ilvane"};
    return Text::isAmong(text.sliced(start, end - start).toLower(), words);
}

static QString withoutPunctuation(QString text)
{
    while (!text.isEmpty() && (text.back().isSpace() || u".!?,;:…"_s.contains(text.back())))
        text.chop(1);
    return text;
}

WholeCommand::WholeCommand(const QString &said, const QString &assistantName)
{
    static const Expression thanks(
        uR"((?i)(?:\s+(?:please|pls|plz|thanks|thank you|thx|cheers|for me|real quick|quickly|right now|if you can|when you can))"
        R"((?: (?:a lot|so much|very much|in advance))?)+$)");
    if (said.size() > longestCommand)
        return;
    QString text = QString(said).replace(u'’', u'\'').trimmed();
    // The name is replaced only at the end or at the start, after one word at most. With the name
    // Max, "Hey Max, open it" becomes "Hey Ilvane, open it", but "open the Max folder" stays.
    if (const QString name = assistantName.trimmed(); !name.isEmpty() && text.contains(name, Qt::CaseInsensitive)) {
        // Like the built-in names from here on.
        text.replace(Expression::compile(uR"((?i)^((?:\w+[\s,]+)?)%1\b|([\s,]+)%1(?=[\s\p{P}]*$))"_s.arg(
                         QRegularExpression::escape(name))),
                     u"\\1\\2Ilvane"_s);
    }
    const bool isPolite = endsPolitely(text);
    const QString plain = withoutPunctuation(withoutOpening(isPolite ? withoutEnding(text) : text));
    // Courtesy alone would leave nothing, so such a text loses only its punctuation.
    m_text = plain.isEmpty() ? withoutPunctuation(text) : plain; // "Thanks!"
    m_withoutThanks = isPolite ? withoutPunctuation(QString(m_text).remove(thanks)) : m_text;
}

bool WholeCommand::mentions(std::initializer_list<QStringView> words) const
{
    return std::ranges::any_of(words, [this](QStringView word) { return m_text.contains(word, Qt::CaseInsensitive); });
}

QRegularExpressionMatch WholeCommand::match(const QRegularExpression &form) const
{
    const auto matchWhole = [&form](const QString &text) {
        const QRegularExpressionMatch match = form.match(text);
        // The expression stops at its first match, so a form must put longer alternatives first:
        // `git|git status` takes just "git" from "git status" and is refused.
        return match.hasMatch() && match.capturedLength() == text.size() && !text.isEmpty() ? match
                                                                                            : QRegularExpressionMatch();
    };
    const QRegularExpressionMatch match = matchWhole(m_text);
    // Equal sizes mean that no thanks were removed, and a second try would give the same result.
    return match.hasMatch() || m_withoutThanks.size() == m_text.size() ? match : matchWhole(m_withoutThanks);
}
