#include "Language/Markdown/MarkdownDialect.h"

#include "Language/CodeFences.h"
#include "Language/Markdown/LatexText.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

qsizetype columnOf(QStringView line)
{
    qsizetype column = 0;
    for (const QChar c : line) {
        if (!c.isSpace())
            break;
        column += c == u'\t' ? 4 : 1;
    }
    return column;
}

bool isAnyOf(QChar c, QStringView signs)
{
    return signs.contains(c);
}

QString escaped(QString text)
{
    static const Expression sign(uR"(([*_~\[\]\\`<&]))");
    return text.replace(sign, uR"(\\1)"_s);
}

/// Finds a form from left to right: searched again from each place, a long line would take long.
class Finder
{
public:
    Finder() = default;
    Finder(const QRegularExpression &form, const QString &line) : m_matches(form.globalMatch(line)) {}

    /// The first that ends behind this place, or else the last.
    const QRegularExpressionMatch &at(qsizetype place)
    {
        while (m_match.capturedEnd() <= place && m_matches.hasNext())
            m_match = m_matches.next();
        return m_match;
    }

private:
    QRegularExpressionMatchIterator m_matches;
    QRegularExpressionMatch m_match;
};

/// Tells which runs of asterisks are emphasis, line by line. `COUNT(*)`, `2**10` and `src/*.h` have none.
class Emphasis
{
public:
    enum class Mark { None, Opening, Closing };

    void beginLine(const QString &line)
    {
        // As in "char *name", but not in "the const *really* matters".
        static const Expression pointer(
            uR"(\b(?:void|char|int|long|short|float|double|bool|unsigned|signed|const|struct\s\w+|FILE|\w+_t)\s\K)"
            uR"(\*+\w+\b(?!\*))");
        m_pointers = Finder(pointer, line);
        for (int kind : {0, 1})
            m_openAbove[kind] += std::exchange(m_open[kind], 0);
        m_last = Mark::None;
        m_lastEnd = 0;
    }

    Mark markAt(const QString &line, qsizetype start, qsizetype length)
    {
        const auto signAt = [&line](qsizetype place) {
            return place >= 0 && place < line.size() ? line[place] : u'\n';
        };
        const QChar before = signAt(start - 1), after = signAt(start + length);
        auto [opens, closes] = sidesOf(before, after, signAt(start + length + 1));
        opens = opens && m_pointers.at(start).capturedStart() != start;
        if (length == 2 && before.isLetter() && after.isLetter() && isInWordOfLast(line, start)) {
            closes = closes || m_last == Mark::Opening;
            opens = opens || m_last == Mark::Closing;
        }
        const int kind = length > 1 ? 1 : 0;
        // What the line above has begun may end here, but not in "import java.util.*;" or "SELECT a.* FROM a".
        const bool isCode = before.isPunct() && (after.isPunct() || (length == 1 && after != u'\n'));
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
            return Mark::None;
        }
        m_lastEnd = start + length;
        return m_last;
    }

private:
    /// As in "**H**yper**T**ext", but not in "a**b**c".
    bool isInWordOfLast(const QString &line, qsizetype start) const
    {
        const QStringView between = QStringView(line).sliced(m_lastEnd, start - m_lastEnd);
        return m_last != Mark::None && std::ranges::all_of(between, [](QChar c) { return c.isLetter(); });
    }

    struct Sides
    {
        bool opens = false, closes = false;
    };

    static Sides sidesOf(QChar before, QChar after, QChar secondAfter)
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

    Finder m_pointers;
    // Emphasis with one asterisk, and with more.
    int m_open[2] = {};
    int m_openAbove[2] = {};
    Mark m_last = Mark::None;
    qsizetype m_lastEnd = 0;
};

/// Of one line. What a strict reader would take for emphasis, a link or an escape, though it belongs to what is
/// written, gets a backslash.
QString strictLine(const QString &line, Emphasis &emphasis)
{
    static const Expression token(
        uR"((?<code>(?<!`)(`++)(?!`).*?(?<!`)\2(?!`))|)"
        uR"(<(?i:https?://|mailto:)[^<>\s]++>|)"
        uR"((?<url>(?i:https?://)[^\s<>()`]++)|)"
        uR"(\\\((?<inline>.+?)\\\)|\\\[(?<block>.+?)\\\]|\$\$(?<dollars>.+?)\$\$|)"
        uR"((?<![\w$])\$(?<dollar>(?=[^\s$])(?=[^$]*(?:\\[A-Za-z]|\^|\b[a-z]_[\w{]))[^$]*[^\s$])\$(?![\w$])|)"
        uR"((?<break><(?i:br)\s*/?>)|)"
        uR"(<(?<tag>(?i:kbd|b|i|u|em|strong|sub|sup|small|mark|summary))>(?<inner>[^<>]*+)</(?i:\g{tag})>|)"
        uR"((?<fold></?(?i:details|summary)>)|)"
        uR"((?<tick>`++)|(?<under>(?<![\w/.])(?:_|__(?=[^_\s]++\s))(?=[^\s_][^_]*+(?<![\s\\])__?(?![\w/]|\.\w)))|)"
        uR"((?<name>_++)|(?<stars>\*++)|(?<tildes>~++)|(?<backslash>\\[!-/:-@\[-`{-~])|)"
        uR"((?<sign>(?<=[\w)])\[(?![^\[\]]*+\]\((?i:https?)://)|<(?=[^\s<>]*[:@])|\\$))");
    if (std::ranges::none_of(line, [](QChar c) { return isAnyOf(c, u"`<*_~[\\$"); }))
        return line;

    QString strict;
    emphasis.beginLine(line);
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
        } else if (kind == u"break") {
            strict += QChar::LineSeparator;
        } else if (kind == u"tag") {
            strict += match.captured(u"inner");
        } else if (kind == u"stars") {
            const Emphasis::Mark mark = emphasis.markAt(line, match.capturedStart(), text.size());
            strict += mark == Emphasis::Mark::None ? escaped(text)
                : mark == Emphasis::Mark::Opening  ? MarkdownDialect::edge + text
                                                   : text + MarkdownDialect::edge;
        } else if (kind == u"tildes") {
            strict += text.size() == 2 ? text : escaped(text); // one stands before a folder
        } else if (kind == u"backslash") {
            const bool isNumber =
                text == "\\."_L1 && QStringView(line).first(match.capturedStart()).trimmed().toInt() > 0;
            const bool isEscape = isAnyOf(text[1], u"*_~`#[]<>|$&") && !isWithinPath(match.capturedStart());
            strict += isNumber || isEscape ? text : uR"(\\)"_s + escaped(text.sliced(1));
        } else if (Text::isAmong(kind, {u"inline", u"block", u"dollars", u"dollar"})) {
            strict += escaped(LatexText::readable(match.captured(group)));
        } else if (kind != u"fold") {
            strict += text;
        }
    }
    return strict += QStringView(line).sliced(done);
}

QString strictLine(const QString &line)
{
    Emphasis emphasis;
    return strictLine(line, emphasis);
}

struct ItemLine
{
    QString text;
    MarkdownDialect::Item item;
};

std::optional<ItemLine> itemIn(const QString &line)
{
    static const Expression marker(uR"(^\s*+(?:[-*•+]|([✓✗✔✘])|(\d+)[.)])\s++(?=\S))");
    const auto match = marker->match(line);
    if (!match.hasMatch())
        return std::nullopt;
    const QString sign = match.hasCaptured(2) ? match.captured(2) + u'.'
        : match.hasCaptured(1)                ? match.captured(1)
                                              : u"•"_s;
    return ItemLine{line.sliced(match.capturedEnd()).trimmed(), {sign, int(columnOf(line) / 2)}};
}

bool isRule(const QString &line)
{
    static const Expression rule(uR"(^\s*+([-*_])(?:\s*+\1){2,}+\s*$)");
    return rule->match(line).hasMatch();
}

bool isTableLine(QStringView line)
{
    return line.contains(u'|') && line.trimmed().size() > 2;
}

bool isTableSeparator(const QString &line)
{
    static const Expression separator(uR"(^\|?[\s:-]+\|[\s|:-]+$)");
    return line.contains(u'-') && separator->match(line.trimmed()).hasMatch();
}

/// A pipe within code does not end a cell.
QStringList cellsOf(const QString &line)
{
    static const Expression border(uR"((?<!`)(`++)(?!`).*?(?<!`)\1(?!`)|\\.|(\|))");
    const QString row = line.trimmed();
    QStringList cells;
    qsizetype start = 0;
    for (const QRegularExpressionMatch &match : border->globalMatch(row)) {
        if (!match.hasCaptured(2))
            continue;
        cells << row.sliced(start, match.capturedStart() - start).trimmed();
        start = match.capturedEnd();
    }
    cells << row.sliced(start).trimmed();
    if (cells.constFirst().isEmpty())
        cells.removeFirst();
    if (!cells.isEmpty() && cells.constLast().isEmpty())
        cells.removeLast();
    return cells;
}

/// Without a fence, the indents below a line that opens something tell code.
bool isCodeWithoutFence(const QStringList &paragraph)
{
    if (itemIn(paragraph.constFirst()))
        return false;
    const auto opensBlock = [](const QString &line, const QString &next) {
        return isAnyOf(line.trimmed().back(), u"{[(:") && columnOf(next) >= columnOf(line) + 2 && !itemIn(line)
            && !itemIn(next);
    };
    return std::ranges::adjacent_find(paragraph, opensBlock) != paragraph.cend();
}

class Writer
{
public:
    explicit Writer(const QString &text) : m_lines(QString(text).remove(u'\r').split(u'\n')) {}

    MarkdownDialect write()
    {
        while (m_next < m_lines.size())
            writeNext();
        return {m_strict.join(u'\n'), m_items, m_codes};
    }

private:
    enum class Kind { None, Prose, Item, Quote, Definition };

    void writeNext()
    {
        const QString &line = m_lines[m_next];
        const QString bare = line.trimmed();
        if (m_fences.isFence(line))
            return writeFencedCode();
        if (Text::isAmong(bare, {u"-", u"*", u"•", u"+"})) { // an item that has no words yet
            ++m_next;
        } else if (bare.isEmpty() || isRule(line)) {
            begin(Kind::None);
            ++m_next;
        } else if (m_kind == Kind::None && !bare.startsWith(u'|') && isCodeWithoutFence(paragraph(m_next))) {
            writeUnfencedCode();
        } else if (isTableLine(bare) && (bare.startsWith(u'|') || isTableSeparator(m_lines.value(m_next + 1)))) {
            writeTable();
        } else {
            writeProse(joinedLine());
        }
    }

    void writeProse(const QString &line)
    {
        static const Expression summary(uR"((?i)^(\*\*|__)?TL;DR\b[ \t]*+[:—–-]?(?(1)\1)[ \t]*+[:—–-]?[ \t]*)");
        static const Expression definition(uR"(^\[[^\]\n]++\]:[ \t]*+<?(?i:https?://))");
        const QString text = line.trimmed().remove(summary);
        if (const auto heading = headingIn(text)) {
            begin(Kind::None);
            m_strict << "## "_L1 + strictLine(*heading);
            begin(Kind::None);
        } else if (text.startsWith(u'>') && !text.startsWith(u">=")) {
            begin(Kind::Quote);
            m_strict << "> "_L1 + withoutBlockMark(strictLine(text.sliced(1).trimmed(), m_emphasis));
        } else if (const auto item = itemIn(line)) {
            m_items << item->item;
            m_items.last().isFirst = m_kind != Kind::Item;
            begin(Kind::Item);
            m_emphasis = {};
            m_strict << "- "_L1 + withoutBlockMark(strictLine(item->text, m_emphasis));
        } else if (definition->match(text).hasMatch()) {
            begin(Kind::Definition);
            m_strict << text;
        } else if (m_kind == Kind::Item && columnOf(line) >= 2) { // the item goes on
            m_strict << "  "_L1 + withoutBlockMark(strictLine(text, m_emphasis));
        } else if (!text.isEmpty()) {
            begin(Kind::Prose);
            m_strict << withoutBlockMark(strictLine(text, m_emphasis));
        }
    }

    std::optional<QString> headingIn(const QString &line) const
    {
        static const Expression heading(uR"(^#{1,6}\s++(.*?)(?:\s++#++)?$)");
        static const Expression boldLine(uR"(^\*\*([^*]{1,60}+)\*\*(:?)$)");
        // Any other short line may be a command, a name or a greeting.
        static const Expression knownHeading(
            uR"((?i)^(?:Next|Watch|Context|Progress|Top pick|Alternatives|Ideas|Summary|)"
            uR"(Plan|Next steps|Key takeaway)(?::?$|\b.*:$))");
        if (const auto match = heading->match(line); match.hasMatch())
            return match.captured(1);
        if (const auto bold = boldLine->match(line); bold.hasMatch() && !isAnyOf(bold.capturedView(1).back(), u".?!"))
            return bold.captured(1) + bold.captured(2);
        const bool leadsToText = !m_lines.value(m_next).trimmed().isEmpty();
        return leadsToText && line.size() <= 40 && knownHeading->match(line).hasMatch() ? std::optional(line)
                                                                                        : std::nullopt;
    }

    /// Code between backticks may go on in the next line.
    QString joinedLine()
    {
        QString text = joinedFormula();
        while (hasOpenCode(text) && hasOpenCode(m_lines.value(m_next)) && !isFence(m_lines[m_next])
               && !itemIn(m_lines[m_next]) && !isAnyOf(m_lines[m_next].trimmed().front(), u"#>|"))
            text += u' ' + m_lines[m_next++].trimmed();
        return text;
    }

    static bool hasOpenCode(QString line)
    {
        static const Expression code(uR"((?<!`)(`++)(?!`).*?(?<!`)\1(?!`))");
        return line.contains(u'`') && line.remove(code).contains(u'`');
    }

    /// A formula may take several lines.
    QString joinedFormula()
    {
        QString text = m_lines[m_next++];
        const auto isOpen = [&text] {
            return (text.contains("\\["_L1) && text.lastIndexOf("\\["_L1) > text.lastIndexOf("\\]"_L1))
                || text.count("$$"_L1) % 2 == 1;
        };
        constexpr qsizetype mostLines = 12;
        if (!isOpen())
            return text;
        const qsizetype first = m_next;
        const QString opening = text;
        while (isOpen() && m_next < m_lines.size() && m_next < first + mostLines)
            text += u' ' + m_lines[m_next++].trimmed();
        if (!isOpen())
            return text;
        m_next = first;
        return opening;
    }

    /// What is no list or heading may begin like one.
    static QString withoutBlockMark(QString line)
    {
        static const Expression mark(uR"(^(?:([#>+=|-])|(\d{1,9})([.)])))");
        const bool isNumber = !line.isEmpty() && line.front().isDigit();
        return line.replace(mark, isNumber ? uR"(\2\\3)"_s : uR"(\\1)"_s);
    }

    /// Ends whatever else was written before.
    void begin(Kind kind)
    {
        if (m_kind != kind || kind == Kind::None) {
            m_strict << QString();
            m_emphasis = {};
        }
        m_kind = kind;
    }

    /// Up to a blank line, a fence or a table.
    QStringList paragraph(qsizetype first) const
    {
        const auto end = std::find_if(m_lines.cbegin() + first, m_lines.cend(), [this](const QString &line) {
            const QString bare = line.trimmed();
            return bare.isEmpty() || bare.startsWith(u'|') || isFence(bare);
        });
        return m_lines.mid(first, end - m_lines.cbegin() - first);
    }

    void writeCode(const QStringList &code)
    {
        begin(Kind::None);
        if (code.join(QString()).trimmed().isEmpty())
            return;
        m_strict << u"```"_s << u"code"_s << u"```"_s;
        m_codes << code;
        begin(Kind::None);
    }

    void writeFencedCode()
    {
        const qsizetype indent = columnOf(m_lines[m_next++]);
        QStringList code;
        for (; m_next < m_lines.size() && !m_fences.isFence(m_lines[m_next]); ++m_next) {
            const QString &line = m_lines[m_next];
            const auto text = std::ranges::find_if_not(line, [](QChar c) { return c.isSpace(); });
            code << line.sliced(std::min<qsizetype>(text - line.begin(), indent));
        }
        ++m_next;
        writeCode(code);
    }

    void writeUnfencedCode()
    {
        QStringList code;
        do {
            const QStringList part = paragraph(m_next);
            if (!code.isEmpty())
                code << QString();
            code << part;
            m_next += part.size();
            while (m_next < m_lines.size() && m_lines[m_next].trimmed().isEmpty())
                ++m_next;
        } while (m_next < m_lines.size() && columnOf(m_lines[m_next]) >= 2 && !paragraph(m_next).isEmpty());
        writeCode(code);
    }

    bool isFence(const QString &line) const { return CodeFences(m_fences).isFence(line); }

    void writeTable()
    {
        QStringList lines;
        QList<QStringList> rows;
        qsizetype columns = 0;
        for (; m_next < m_lines.size() && isTableLine(m_lines[m_next]) && !itemIn(m_lines[m_next]); ++m_next) {
            lines << m_lines[m_next].trimmed();
            const QStringList cells = isTableSeparator(lines.constLast()) ? QStringList() : cellsOf(lines.constLast());
            columns = std::max(columns, cells.size());
            if (!cells.isEmpty())
                rows << cells;
        }
        if (rows.isEmpty() || rows.constFirst().size() < 2) {
            for (const QString &line : std::as_const(lines)) {
                begin(Kind::None);
                m_strict << withoutBlockMark(strictLine(line));
            }
            return begin(Kind::None);
        }
        begin(Kind::None);
        writeRow(rows.takeFirst(), columns);
        m_strict << u"|"_s + u"---|"_s.repeated(columns);
        for (const QStringList &row : std::as_const(rows))
            writeRow(row, columns);
        begin(Kind::None);
    }

    void writeRow(const QStringList &cells, qsizetype columns)
    {
        static const Expression pipe(uR"((?<!\\)\|)");
        QString row = u"|"_s;
        for (qsizetype column = 0; column < columns; ++column)
            row += u' ' + strictLine(cells.value(column)).replace(pipe, uR"(\|)"_s) + " |"_L1;
        m_strict << row;
    }

    const QStringList m_lines;
    qsizetype m_next = 0;
    CodeFences m_fences;
    Kind m_kind = Kind::None;
    Emphasis m_emphasis; ///< of the paragraph
    QStringList m_strict;
    QList<MarkdownDialect::Item> m_items;
    QList<QStringList> m_codes;
};

} // namespace

MarkdownDialect MarkdownDialect::strict(const QString &text)
{
    return Writer(text).write();
}
