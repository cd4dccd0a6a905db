/*
 * Makes the title, subtitle and few lines that a card has room for. Title and lines are settled
 * first, because a subtitle that repeats one of them is dropped. Lines pass through a filter that
 * cleans them and removes injected text and repetitions, and from the rest the last question and
 * the latest word are chosen. One test of likeness serves all these steps.
 */
#include "Sessions/Feed/SessionCardText.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/Transcripts.h"
#include "Sessions/SessionCardUX.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;

static const Expression spaces(uR"(\s{2,})");

static bool repeatsAny(const QList<SessionChatMessage> &lines, const QString &text)
{
    return std::ranges::any_of(
        lines, [&text](const SessionChatMessage &line) { return SessionCardText::isNearDuplicate(line.text, text); });
}

static QList<SessionChatMessage> readableLines(const QList<SessionChatMessage> &messages)
{
    QList<SessionChatMessage> kept;
    // The six are counted before the filter, so fewer may remain. Injection is tested on the raw
    // message, as cleaning could remove the tags that give it away.
    for (const SessionChatMessage &message : messages.last(std::min<qsizetype>(messages.size(), 6))) {
        const QString text = SessionCardText::stripMarkdownNoise(message.text.trimmed());
        if (text.isEmpty() || Transcripts::isInjected(message.text))
            continue;
        kept.removeIf([&](const SessionChatMessage &older) { // "fix the tests" gives way to "fix the tests in api"
            return older.isUser == message.isUser && SessionCardText::isNearDuplicate(older.text, text);
        });
        // Similar lines of the same side are gone by now, so a match here is from the other side:
        // an agent's line that merely echoes the user's is left out.
        if (!repeatsAny(kept, text))
            kept << SessionChatMessage{.id = message.id, .isUser = message.isUser, .text = text};
    }
    return kept;
}

static QString displayTitle(const AgentSession &session, const QString &titleOverride)
{
    QString title = titleOverride.trimmed();
    // A title set as an override is only trimmed. A project name that consists of nothing but ids
    // is cleaned away, and the agent's label takes its place.
    if (title.isEmpty())
        title = SessionCardText::cleanCardText(session.projectName);
    return title.isEmpty() ? session.sourceLabel() : title;
}

SessionCardText SessionCardText::of(const AgentSession &session, const QString &titleOverride, const QString &home)
{
    SessionCardText text{.title = displayTitle(session, titleOverride), .lines = cardMessages(session)};
    const QString subtitle =
        stripMarkdownNoise(cleanCardText(SessionCardUX::subtitle(session, home).value_or(QString())));
    if (!isNearDuplicate(subtitle, text.title) && !repeatsAny(text.lines, subtitle))
        text.subtitle = subtitle;
    return text;
}

QString SessionCardText::cleanCardText(QString text)
{
    // "BH-00A1"
    static const Expression trackingCode(uR"((?i)\bBH-[A-Za-z0-9]{3,8}\b)");
    // "lantern · 3fa9c2d1". "2026", "defaced", "decade2020" and "base64decode" are words: in a hash, letters and digits
    // take turns.
    static const Expression trailingId(
        uR"((?i)\s*[·•|]\s*(?=[0-9a-z]*(\d[a-z]+\d+[a-z]|[a-z]\d+[a-z]+\d))[0-9a-z]{7,}\s*$)");
    // Letters and digits must change twice within 7 or more hexadecimal signs: "a1b2c3d" goes,
    // while "abc1234", "1234567" and "defaced" stay.
    static const Expression hexadecimalWord(uR"((?i)\b(?=[0-9a-f]*(\d[a-f]+\d|[a-f]\d+[a-f]))[0-9a-f]{7,}\b)");
    static const Expression uuid(uR"([0-9a-fA-F]{8}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{12})");
    static const Expression separator(uR"(\s*[·•|]\s*)");
    static const Expression separators(uR"((\s*·\s*)+)");
    static const Expression leadingMarks(uR"(^[\s·•|\-–—:]+)");
    static const Expression trailingMarks(uR"([\s·•|\-–—:]+$)");

    // A UUID goes before the hexadecimal words, which would leave its hyphens behind.
    text.remove(trackingCode).remove(trailingId).remove(uuid).remove(hexadecimalWord);
    // All separators become one kind first, so that those left side by side can be joined: "api ·
    // 3fa9c2d1 · tests" loses its middle and ends as "api · tests".
    text.replace(separator, u" · "_s).replace(separators, u" · "_s);
    // Removal can leave marks at the ends, too: "3fa9c2d1: fix login" becomes "fix login".
    return text.remove(leadingMarks).remove(trailingMarks).replace(spaces, u" "_s).trimmed();
}

QString SessionCardText::stripMarkdownNoise(const QString &text)
{
    static const Expression lineBreaks(uR"((?:\r?\n)+)");
    static const Expression listMarks(uR"((?m)^[ \t]*[-*•+][ \t]+)");
    static const Expression twoSeparators(uR"(\s*[·•]\s*[·•]\s*)");

    // Markup that had the first or last line to itself leaves no separator there.
    QString line = SpeechSanitizer::stripMarkdownNoise(text).trimmed();
    // List marks are found at the beginnings of lines, so they must go before the lines are
    // joined: "- one" above "- two" gives "one · two". A mark needs a blank after it, which spares
    // "-1".
    return line.remove(listMarks)
        .replace(lineBreaks, u" · "_s)
        .replace(twoSeparators, u" · "_s)
        .replace(spaces, u" "_s)
        .trimmed();
}

// Ignores case and knows three kinds of likeness: equal texts, one within the other if both have
// at least 20 characters, and a common start of at least 14. "Fix the tests now" and "fix the
// tests now in api" are alike by their first 17 characters; "run tests" and "run tests again" are
// not, since 9 are too few.
bool SessionCardText::isNearDuplicate(const QString &first, const QString &second)
{
    constexpr qsizetype leastContained = 20;
    constexpr qsizetype leastCommonStart = 14;
    constexpr qsizetype comparedStart = 36;

    const QString a = first.toLower();
    const QString b = second.toLower();
    // Two empty texts would otherwise pass as equal.
    if (a.isEmpty() || b.isEmpty())
        return false;
    // Only the first 36 characters are counted, so long texts that agree that far are alike
    // however they go on.
    const qsizetype shorter =
        std::min(Text::count(Text::first(a, comparedStart)), Text::count(Text::first(b, comparedStart)));
    if (a == b || (shorter >= leastContained && (a.contains(b) || b.contains(a))))
        return true;
    return shorter >= leastCommonStart && Text::first(a, shorter) == Text::first(b, shorter);
}

QList<SessionChatMessage> SessionCardText::cardMessages(const AgentSession &session)
{
    if (session.source == "velmora"_L1)
        return {};
    const QList<SessionChatMessage> kept = readableLines(session.recentMessages);
    // A sub-agent shows its latest line alone. For an empty list this is `mid(-1)`, which gives an
    // empty list again, where `last(1)` would need an element.
    if (kept.size() < 2 || session.isSubagent())
        return kept.mid(kept.size() - 1);

    // A line before the user's last question answers an earlier one.
    const auto asked = std::ranges::find(kept.crbegin(), kept.crend(), true, &SessionChatMessage::isUser);
    // Without a question there is nothing to pair, and the two latest lines are shown.
    if (asked == kept.crend())
        return kept.last(2);
    // From question, answer, question, answer, answer this takes the third and the fifth. A
    // question that is itself the last line stands alone, or it would appear twice.
    return asked == kept.crbegin() ? QList{*asked} : QList{*asked, kept.constLast()};
}
