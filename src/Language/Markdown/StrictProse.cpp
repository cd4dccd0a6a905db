/*
 * Escapes the signs of a line that strict markdown would misread and keeps the marks that are
 * meant. strict() cuts the line into tokens with one expression, copies what lies between them and
 * treats each token by the group that took it. Runs of asterisks go through markAt(), which judges
 * them by their neighbours and by what is still open. beginLine() resets the state of a line, but
 * the counts of open emphasis live on, so one object has to get the lines of its paragraph in
 * order.
 */
#include "Language/Markdown/StrictProse.h"

#include "Language/Markdown/LatexText.h"
#include "Language/Markdown/MarkdownDialect.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

static bool isAnyOf(QChar c, QStringView signs)
{
    return signs.contains(c);
}

static QString escaped(QString text)
{
    static const Expression sign(uR"(([*_~\[\]\\`<&]))");
    return text.replace(sign, uR"(\\1)"_s);
}

// Moves forward only, so places must be asked in rising order: a match that ended before the place
// is gone for good. The last match stays when there are no more, and it may begin behind the place
// or end before it, so callers compare positions themselves.
const QRegularExpressionMatch &StrictProse::Finder::at(qsizetype place)
{
    while (m_match.capturedEnd() <= place && m_matches.hasNext())
        m_match = m_matches.next();
    return m_match;
}

void StrictProse::beginLine(const QString &line)
{
    // As in "char *name", but not in "the const *really* matters".
    static const Expression pointer(
        uR"(\b(?:void|char|int|long|short|float|double|bool|unsigned|signed|const|struct\s\w+|FILE|\w+_t)\s\K)"
        uR"(\*+\w+\b(?!\*))");
    // \K leaves the type out of the match, so its start is the first asterisk, which markAt()
    // compares with the start of a run.
    m_pointers = Finder(pointer, line);
    for (int kind : {0, 1})
        m_openAbove[kind] += std::exchange(m_open[kind], 0);
    m_last = Mark::None;
    m_lastEnd = 0;
    m_addressEnd = -1;
}

/// As in "**H**yper**T**ext", but not in "a**b**c".
bool StrictProse::isInWordOfLast(const QString &line, qsizetype start) const
{
    const QStringView between = QStringView(line).sliced(m_lastEnd, start - m_lastEnd);
    // In "**H**yper**T**ext" only "H" lies between the first two runs, so the second may close;
    // "yper" lies before the third, so that one may open. In "a**b**c" the first run is refused,
    // m_last stays None, and the second is refused too.
    return m_last != Mark::None && std::ranges::all_of(between, [](QChar c) { return c.isLetter(); });
}

StrictProse::Sides StrictProse::sidesOf(QChar before, QChar after, QChar secondAfter)
{
    const bool isPath = (before == u'/' && (after.isSpace() || isAnyOf(after, u"/.")))
        || (before.isSpace() && after == u'/') || (after == u'.' && secondAfter.isLetterOrNumber());
    const bool isAlone = (before == u'(' && after == u')') || (before == after && isAnyOf(before, u"\"'"));
    if (isPath || isAlone)
        return {};
    const auto isFree = [](QChar c, QStringView signs) {
        constexpr QChar cyrillic = u'\x0400'; // later scripts join marked words with others, or have no spaces
        return c.isSpace() || isAnyOf(c, signs) || (c.unicode() > 0x7F && (c >= cyrillic || !c.isLetterOrNumber()));
    };
    return {.opens = !after.isSpace() && !isAnyOf(after, u",;)]}") && isFree(before, u"([{\"'-:>|~_/"),
            .closes = !before.isSpace() && isFree(after, u".,;:!?)]}\"'-<|~_/")};
}

StrictProse::Mark StrictProse::markAt(const QString &line, qsizetype start, qsizetype length)
{
    // Beyond either end stands a line break, which counts as a blank: a run at the start can open
    // and one at the end can close.
    const auto signAt = [&line](qsizetype place) { return place >= 0 && place < line.size() ? line[place] : u'\n'; };
    // The last slash of an address is no path's: "**https://a.org/**"
    const QChar before = start == m_addressEnd ? u'a' : signAt(start - 1), after = signAt(start + length);
    auto [opens, closes] = sidesOf(before, after, signAt(start + length + 1));
    opens = opens && m_pointers.at(start).capturedStart() != start;
    if (length == 2 && before.isLetter() && after.isLetter() && isInWordOfLast(line, start)) {
        closes = closes || m_last == Mark::Opening;
        opens = opens || m_last == Mark::Closing;
    }
    const int kind = length > 1 ? 1 : 0;
    // What the line above has begun may end here, but not in "import java.util.*;" or "SELECT a.* FROM a".
    const bool isCode = before.isPunct() && (after.isPunct() || (length == 1 && after != u'\n'));
    // Closing is tried first, so a run that could do both ends what is open on this line.
    if (closes && m_open[kind] > 0) {
        --m_open[kind];
        m_last = Mark::Closing;
    } else if (opens) {
        ++m_open[kind];
        m_last = Mark::Opening;
    } else if (closes && !isCode && m_openAbove[kind] > 0) {
        --m_openAbove[kind];
        m_last = Mark::Closing;
    } else {
        // Neither m_last nor m_lastEnd changes, so the refused asterisk lies in the stretch that
        // isInWordOfLast() looks at and breaks the word.
        return Mark::None;
    }
    m_lastEnd = start + length;
    return m_last;
}

QString StrictProse::strict(const QString &line)
{
    // At one place the first alternative that fits wins, and what it took is not searched again.
    // So code, addresses and formulas stand before the single signs: an underscore within a code
    // span is not seen by "name".
    static const Expression token(
        uR"((?<code>(?<!`)(`++)(?!`).*?(?<!`)\2(?!`))|)"
        uR"(<(?i:https?://|mailto:)[^<>\s]++>|)"
        uR"((?<url>(?i:https?://)(?:[^\s<>()`*]++|\*++(?=[\w/]))++)|)"
        uR"(\\\((?<inline>.+?)\\\)|\\\[(?<block>.+?)\\\]|\$\$(?<dollars>.+?)\$\$|)"
        uR"((?<![\w$])\$(?<dollar>(?=[^\s$])(?=[^$]*(?:\\[A-Za-z]|\^|\b[a-z]_[\w{]))[^$]*[^\s$])\$(?![\w$])|)"
        uR"((?<break><(?i:br)\s*/?>)|)"
        uR"(<(?<tag>(?i:kbd|b|i|u|em|strong|sub|sup|small|mark|summary))>(?<inner>[^<>]*+)</(?i:\g{tag})>|)"
        uR"((?<fold></?(?i:details|summary)>)|)"
        uR"((?<tick>`++)|(?<under>(?<![\w/.])(?:_|__(?=[^_\s]++\s))(?=[^\s_][^_]*+(?<![\s\\])__?(?![\w/]|\.\w)))|)"
        uR"((?<name>_++)|(?<stars>\*++)|(?<tildes>~++)|(?<backslash>\\[!-/:-@\[-`{-~])|)"
        uR"((?<sign>(?<=[\w)])\[(?![^\[\]]*+\]\((?i:https?)://)|<(?=[^\s<>]*[:@])|\\$))");
    // beginLine() is skipped here too: open counts wait in m_open until the next line with a sign.
    if (std::ranges::none_of(line, [](QChar c) { return isAnyOf(c, u"`<*_~[\\$"); }))
        return line;

    QString strict;
    beginLine(line);
    static const Expression path(uR"((?:\b[A-Za-z]:|\\[^\W_])\S*)");
    Finder paths(path, line);
    // As the last backslash of C:\Users\ann\*.txt
    const auto isWithinPath = [&paths](qsizetype backslash) {
        const QRegularExpressionMatch &found = paths.at(backslash);
        return found.capturedStart() + 2 <= backslash && backslash < found.capturedEnd();
    };
    // Looked up in the expression, each takes long. They never end: background work may still read them.
    static const auto &names = *new QStringList(token->namedCaptureGroups());
    bool isUnderlined = false;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : token->globalMatch(line)) {
        strict += QStringView(line).sliced(done, match.capturedStart() - done);
        done = match.capturedEnd();
        const QString text = match.captured();
        int group = 1;
        // Skips the unnamed group of backticks inside "code". "tag" comes before "inner", so it
        // gives the kind. An address in angle brackets has no group at all and leaves the kind
        // empty.
        while (group <= match.lastCapturedIndex() && (names[group].isEmpty() || !match.hasCaptured(group)))
            ++group;
        const QString kind = match.hasCaptured(group) ? names[group] : QString();
        if (kind == u"name") { // it has its end, or belongs to a name
            strict += std::exchange(isUnderlined, false) ? text : escaped(text);
        } else if (kind == u"under") {
            strict += text;
            isUnderlined = true;
        } else if (Text::isAmong(kind, {u"url", u"tick", u"sign"})) {
            strict += escaped(text);
            if (kind == u"url")
                m_addressEnd = done;
        } else if (kind == u"break") {
            strict += QChar::LineSeparator;
        } else if (kind == u"tag") {
            strict += match.captured(u"inner");
        } else if (kind == u"stars") {
            const Mark mark = markAt(line, match.capturedStart(), text.size());
            strict += mark == Mark::None ? escaped(text)
                : mark == Mark::Opening  ? MarkdownDialect::edge + text
                                         : text + MarkdownDialect::edge;
        } else if (kind == u"tildes") {
            strict += text.size() == 2 ? text : escaped(text); // one stands before a folder
        } else if (kind == u"backslash") {
            // In "3\. May" the number stands alone before the escape, which must stay, or the line
            // would begin a list.
            const bool isNumber =
                text == "\\."_L1 && QStringView(line).first(match.capturedStart()).trimmed().toInt() > 0;
            const bool isEscape = isAnyOf(text[1], u"*_~`#[]<>|$&") && !isWithinPath(match.capturedStart());
            // A "\*" within a path becomes "\\\*", which reads as a backslash and an asterisk.
            strict += isNumber || isEscape ? text : uR"(\\)"_s + escaped(text.sliced(1));
        } else if (Text::isAmong(kind, {u"inline", u"block", u"dollars", u"dollar"})) {
            strict += escaped(LatexText::readable(match.captured(group)));
        } else if (kind != u"fold") {
            strict += text;
        }
    }
    return strict += QStringView(line).sliced(done);
}
