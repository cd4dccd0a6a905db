/*
 * Condenses a long reply into at most four key points in its own words. The reply is cut before
 * any full output section, read as Markdown and reduced to its bullets and prose lines. Whether it
 * is long is judged by that prose, and only a long one gets a summary: bullets first, then
 * sentences if the bullets are too few. Nothing is kept between calls.
 */
#include "Agent/Digest/LongOutputDigest.h"

#include "Language/Markdown/Markdown.h"
#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

#include <ranges>

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

namespace {

// The blank belongs to the mark, so "-5" and "*bold*" are not taken for bullets.
constexpr QStringView bulletMarks[] = {u"- ", u"• ", u"* "};

// Both ends are included: 16 and 200 accept a text of 16 as well as one of 200 characters.
bool hasBetween(QStringView text, qsizetype least, qsizetype most)
{
    return Text::isLongerThan(text, least - 1) && !Text::isLongerThan(text, most);
}

/// What can be summed up of an answer: code and tables are no sentences.
struct Prose
{
    // Bullets stay apart from the other lines because `build` prefers them and asks less length of
    // them.
    QStringList bullets;
    QStringList lines;

    void operator()(const Lead &lead) { add(lead.text); }
    void operator()(const Heading & /*heading*/) {}
    void operator()(const Paragraph &paragraph) { add(paragraph.text); }
    void operator()(const Quote & /*quote*/) {}
    void operator()(const Table & /*table*/) {}
    void operator()(const Code & /*code*/) {}
    void operator()(const Bullets &list)
    {
        for (const Item &item : list.items)
            bullets << withCode(item.text);
    }

    QString text() const { return (lines + bullets).join(u'\n'); }

private:
    // A line separator within a paragraph starts a new entry, so that sentences are not joined
    // across it.
    void add(const MarkedText &text) { lines << withCode(text).split(QChar(QChar::LineSeparator)); }

    /// The text with its code between backticks, as it was written.
    static QString withCode(const MarkedText &marked)
    {
        QString text = marked.text;
        // From the last mark to the first, and the closing tick before the opening one: each
        // insertion moves only what comes after it. For a mark at 4 of length 3, ticks go in at 7,
        // then at 4.
        for (const MarkedText::Mark &mark : marked.marks | std::views::reverse) {
            // Looks at the untouched text, to which the positions belong. Code that holds a tick
            // itself stays bare, as single ticks could not enclose it.
            const bool hasTick = QStringView(marked.text).sliced(mark.start, mark.length).contains(u'`');
            if (mark.kind == MarkedText::Mark::Kind::Code && !hasTick)
                text.insert(mark.start + mark.length, u'`').insert(mark.start, u'`');
        }
        return text;
    }
};

Prose proseOf(const QString &answer)
{
    Prose prose;
    for (const ChatBlock &block : Markdown::read(answer))
        std::visit(prose, block);
    return prose;
}

QString cleaned(const QString &reply)
{
    // Without such a section the index is -1, and `left` then returns the whole reply.
    static const Expression fullOutput(uR"((?i)\n---\s*\n## Full output\b)");
    return reply.left(reply.indexOf(fullOutput)).trimmed();
}

bool isFiller(const QString &line)
{
    static const Expression filler(
        uR"((?i)^\s*Detail\s*\d+\s*:|should keep digests short while preserving full detail)");
    return line.contains(filler);
}

/// A dot within "config.json", "2.5", "e.g." or code ends no sentence.
QStringList splitSentences(const QStringList &lines)
{
    // Code spans are matched first and skipped, so their dots do not count. Elsewhere a mark ends
    // a sentence only before a blank or the end of the line, and the split drops it: "Done. Go!"
    // gives "Done" and " Go".
    static const Expression end(uR"(`[^`]*`(*SKIP)(*FAIL)|(?<!\b\p{L}\.\p{L})(?<!\b(?:vs|cf))[.!?]++(?=\s|$))");
    QStringList sentences;
    for (const QString &line : lines)
        sentences << line.split(end, Qt::SkipEmptyParts);
    return sentences;
}

QString trimBullet(QStringView line)
{
    line = line.trimmed();
    // Marks may be stacked, so this repeats: "- # Title" becomes "# Title", then "Title".
    while (Text::startsWithAny(line, bulletMarks) || line.startsWith(u'#'))
        line = line.sliced(1).trimmed();
    if (!Text::isLongerThan(line, 160))
        return line.toString();
    // At most 157 characters and the ellipsis, so a shortened line stays within 160.
    QString text = Text::first(line.toString(), 157).trimmed();
    if (text.count(u'`') % 2 == 1) // the cut goes through code
        text = text.first(text.lastIndexOf(u'`')).trimmed();
    return text + u'…';
}

QStringList usefulLines(const QStringList &pieces, qsizetype shortest)
{
    static const Expression findings(uR"((?i)^findings\s*[-–—])");
    QStringList lines;
    for (const QString &piece : pieces) {
        // The length is measured after the marks are gone, so they do not help a short line over
        // the limit.
        if (const QString line = trimBullet(piece);
            hasBetween(line, shortest, 200) && !isFiller(line) && !line.contains(findings))
            lines << line;
    }
    return lines;
}

/// Appends the lines, but none that says what is there.
void appendUnique(QStringList &list, const QStringList &lines, qsizetype limit)
{
    // The limit is for the whole list, with what was in it before. Case is ignored and either text
    // may contain the other: after "Fix the parser", "fix the parser now" is left out.
    for (const QString &line : lines) {
        if (list.size() >= limit)
            return;
        const QString lower = line.toLower();
        const auto repeats = [&lower](const QString &entry) {
            return entry.toLower().contains(lower) || lower.contains(entry.toLower());
        };
        if (std::ranges::none_of(list, repeats))
            list << line;
    }
}

} // namespace

OutputDigest LongOutputDigest::build(const QString &text, qsizetype wordThreshold, qsizetype charThreshold)
{
    const QString body = cleaned(text);
    Prose prose = proseOf(body);
    const QString words = prose.text();
    // Prose of 400 characters in a body of 1000 is less than half, so the reply is not long,
    // whatever its size.
    const bool isMostlyCode = words.size() < body.size() / 2;
    OutputDigest digest{.wordCount = wordCount(body),
                        .charCount = Text::count(body),
                        .isLong = !isMostlyCode && isLong(words, wordThreshold, charThreshold),
                        .createdAt = Platform::current().clock->now()};
    if (!digest.isLong)
        return digest;

    // Whole lines go before the split: the second sentence of a "Detail 3:" line would no longer
    // carry the prefix that gives it away.
    prose.lines.removeIf(isFiller);
    const QStringList bullets = usefulLines(prose.bullets, 16);
    const QStringList sentences = usefulLines(splitSentences(prose.lines), 32);
    appendUnique(digest.summary, bullets, 4);
    // Two bullets leave room for two sentences; three bullets are enough by themselves.
    if (digest.summary.size() < 3)
        appendUnique(digest.summary, sentences, 4);
    return digest;
}

bool LongOutputDigest::isLong(const QString &text, qsizetype wordThreshold, qsizetype charThreshold)
{
    const QStringView body = QStringView(text).trimmed();
    // Reaching either threshold is enough, but blank text is not long even with thresholds of
    // zero.
    return !body.isEmpty() && (Text::isLongerThan(body, charThreshold - 1) || wordCount(body) >= wordThreshold);
}

qsizetype LongOutputDigest::wordCount(QStringView text)
{
    qsizetype words = 0;
    bool isInWord = false;
    for (const QChar unit : text) {
        // `exchange` returns the state before this character, so a word counts once, at its first
        // character: "a  b" has two.
        if (!std::exchange(isInWord, !unit.isSpace()) && isInWord)
            ++words;
    }
    return words;
}
