#include "Language/Markdown/Markdown.h"

#include "Language/CodeFences.h"
#include "Platform/Expression.h"
#include "Platform/HtmlEntity.h"
#include "Platform/StableSort.h"

#include <md4c.h>

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

namespace {

/// Whoever wraps lines by hand does it beyond this length. A shorter line was ended on purpose, as in an address.
constexpr qsizetype fullLine = 60;
/// Stands for a tab in code, of which the parser would make spaces.
constexpr QChar tab = u'\xE000';
/// Ends a list and shows nothing: the address of a link that nobody uses.
constexpr QStringView unseen = u"[\xE000]: #";

/// "**Do:**" and "Next steps:" stand above a text. A bold line above code names its file, and one with nothing below it
/// is the answer. Any other short line may be a command, a name or a greeting.
bool isHeading(const QStringList &lines, qsizetype index)
{
    static const Expression boldLine(uR"(^\*\*[^*]{1,59}[^*.?!]\*\*:?$)");
    static const Expression known(uR"((?i)^(?:Next|Watch|Context|Progress|Top pick|Alternatives|Ideas|Summary|)"
                                  uR"(Plan|Next steps|Key takeaway)(?::?$|\b.*:$))");
    const QString line = lines[index].trimmed();
    if (boldLine->match(line).hasMatch()) {
        const auto next = std::find_if(lines.begin() + index + 1, lines.end(),
                                       [](const QString &each) { return !each.trimmed().isEmpty(); });
        return next != lines.end() && !CodeFences().isFence(*next);
    }
    return line.size() <= 40 && !lines.value(index + 1).trimmed().isEmpty() && known->match(line).hasMatch();
}

/// What answers contain and strict markdown doesn't.
QString repaired(const QString &text)
{
    static const Expression bullet(uR"(^(\s*)•(?=\s))"), rule(uR"(^\s*(?:-{3,}|={3,})\s*$)"); // "• milk", "---"
    static const Expression tableRule(uR"(^\s*\|?[\s:-]*-[\s:-]*\|[\s|:-]*$)"); // "|---|:-:|"
    static const Expression tableRow(uR"(^\s*\|.+\|.+\|\s*$)"); // "| a | b |"
    static const Expression lineBreak(uR"((?i)<br\s*/?>)");
    static const Expression summary(uR"((?i)^(?:TL;DR:|\*\*TL;DR(?::\*\*|\*\*:))\s*)"); // "**TL;DR:** It works."
    static const Expression name(uR"((`+).*?\1(*SKIP)(*FAIL)|(?<!\w)__(?=\w+__))"); // "__init__.py"
    static const Expression tilde(uR"((?:(`+).*?\1|<http[^>]*>|\\.)(*SKIP)(*FAIL)|(?<!~)~(?!~))"); // "~/a…~/b"
    // "src/*.h", "2*3*(4+5)", "COUNT(*)", "2**10", "src/**/a.h"; but "这是*重要*的" stresses a word
    static const Expression star(
        uR"((?x)(?:(`+).*?\1 | <http[^>]*>)(*SKIP)(*FAIL) | (?<![*\w])\*(?=\.\w))"
        R"(| (?<=[\p{Latin}\p{Greek}\p{N})\]])\*(?=[\p{Latin}\p{Greek}\p{N}(]) | (?<=\()\*(?=\)))"
        R"(| (?<=[a-zA-Z\d)\]])\*(?=\*(?:\d|[a-zA-Z]\b)) | (?<=[a-zA-Z\d)\]]\*)\*(?=\d|[a-zA-Z]\b))"
        R"(| (?<=/)\*(?=\*/) | (?<=/\*)\*(?=/))");
    static const Expression inAddress(
        uR"((?:(`+).*?\1|<http[^>]*>)(*SKIP)(*FAIL)|(?:https?://|\G(?!^))[^\s<>_]*\K_)"); // "https://a.org/_x_/y"
    static const Expression item(uR"(^\s*(?:[-*+•]|\d+[.)])\s)"), indent(uR"(^\s)"); // "- milk", "2. eggs"
    static const Expression number(uR"(^(\d+)\.$)"); // "2008." may be all of an answer, and is no item without words
    static const Expression numbered(uR"(^(\d{1,9})[.)]\s)"), sign(uR"(^\s*\p{So})"); // "12. Release", "✗ Tests"
    const QStringList written = QString(text).remove(u'\r').split(u'\n');
    QStringList lines;
    CodeFences fences;
    qsizetype margin = 0;
    int lastNumber = 0;
    for (qsizetype index = 0; index < written.size(); ++index) {
        QString line = written[index];
        const QString bare = line.trimmed();
        const bool isInCode = fences.isOpen();
        if (fences.isFence(line)) {
            // Some answers indent only the fence. So the code gets a new one at the margin, longer than any within it.
            margin = line.indexOf(bare.front());
            const QChar sign = bare.front();
            const auto language = std::ranges::find_if(bare, [sign](QChar each) { return each != sign; });
            lines << "~~~~~~~~~~"_L1 + bare.sliced(language - bare.begin());
        } else if (isInCode) {
            const auto first = std::ranges::find_if(line, [](QChar each) { return each != u' '; });
            lines << line.sliced(std::min<qsizetype>(margin, first - line.begin())).replace(u'\t', tab);
        } else if (rule->match(line).hasMatch()) { // else the line above it would be a heading
            lines << QString();
        } else {
            if (isHeading(written, index))
                line = "## "_L1 + QString(bare).remove("**"_L1);
            line.replace(bullet, u"\\1-"_s).replace(lineBreak, QChar(QChar::LineSeparator)).remove(summary);
            if (index == 0)
                line.replace(number, uR"(\1\.)"_s);
            if (const auto found = numbered->match(line); found.hasMatch()) {
                const int number = found.capturedView(1).toInt();
                // The parser counts up from a list's first number, but items 3 and 7 may be all that is left.
                const QString above = written.value(index - 1);
                const bool isInList =
                    above.trimmed().isEmpty() || item->match(above).hasMatch() || above.startsWith(u' ');
                if (lastNumber > 0 && std::max(number, lastNumber) > 1 && number != lastNumber + 1 && isInList)
                    lines << QString() << unseen.toString() << QString();
                lastNumber = number;
            }
            if (!lines.isEmpty() && sign->match(line).hasMatch()) // a new line also where the one above is full
                lines.last() += "  "_L1;
            line.replace(inAddress, uR"(\_)"_s);
            line.replace(name, uR"(\_\_)"_s).replace(star, uR"(\*)"_s).replace(tilde, uR"(\~)"_s);
            const auto isRow = [&](qsizetype other) { return tableRow->match(written.value(other)).hasMatch(); };
            if (index > 0 && item->match(written[index - 1]).hasMatch() && !item->match(line).hasMatch()
                && !indent->match(line).hasMatch())
                lines << QString(); // an item goes on only where it is indented
            if (isRow(index - 1) && !line.contains(u'|')) // or this line would become a row of the table
                lines << QString();
            const bool hasRule = line.contains(u'|') && tableRule->match(written.value(index + 1)).hasMatch();
            const bool beginsTable = hasRule || (isRow(index) && isRow(index + 1) && !isRow(index - 1));
            if (beginsTable) // it may follow a line of text, and have a rule of single dashes or none
                lines << QString();
            lines << line;
            if (hasRule)
                lines << QString(written[++index]).replace(u"-"_s, u"---"_s);
            else if (beginsTable)
                lines << line.first(line.indexOf(u'|'))
                        + u"|---"_s.repeated(line.count(u'|') - line.count("\\|"_L1) - 1) + u'|';
        }
    }
    return lines.join(u'\n');
}

QString attributeText(const MD_ATTRIBUTE &attribute)
{
    QString text;
    for (int part = 0; attribute.substr_offsets[part] < attribute.size; ++part) {
        const MD_OFFSET start = attribute.substr_offsets[part], end = attribute.substr_offsets[part + 1];
        const QString piece = QString::fromUtf8(attribute.text + start, qsizetype(end - start));
        text += attribute.substr_types[part] == MD_TEXT_ENTITY ? HtmlEntity::character(piece) : piece;
    }
    return text;
}

/// Takes down what the parser reports.
class BlockWriter
{
public:
    QList<ChatBlock> blocks;

    void enterBlock(MD_BLOCKTYPE type, const void *detail)
    {
        const bool isList = type == MD_BLOCK_UL || type == MD_BLOCK_OL;
        if (m_hasMarker && (isList || type == MD_BLOCK_CODE || type == MD_BLOCK_QUOTE || type == MD_BLOCK_TABLE))
            addItem();
        if (isList)
            m_lists << (type == MD_BLOCK_OL ? int(static_cast<const MD_BLOCK_OL_DETAIL *>(detail)->start) : -1);
        else if (type == MD_BLOCK_LI)
            m_hasMarker = true;
        else if (type == MD_BLOCK_P && m_hasMarker && !m_text.text.isEmpty())
            addLineBreak(true);
        else if (type == MD_BLOCK_QUOTE && !m_quote)
            m_quote = Quote();
        else if (type == MD_BLOCK_TABLE)
            m_table = Table();
        else if (type == MD_BLOCK_CODE)
            m_language = attributeText(static_cast<const MD_BLOCK_CODE_DETAIL *>(detail)->lang);
    }

    void leaveBlock(MD_BLOCKTYPE type)
    {
        switch (type) {
        case MD_BLOCK_P:
            if (m_quote)
                endQuoteLine();
            else if (!m_hasMarker)
                addProse(take());
            break;
        case MD_BLOCK_H:
            if (!m_hasMarker)
                blocks << Heading{take()};
            break;
        case MD_BLOCK_LI:
            if (m_hasMarker)
                addItem();
            else // below a list or code within the item
                addProse(take());
            break;
        case MD_BLOCK_UL:
        case MD_BLOCK_OL:
            m_lists.removeLast();
            m_isListOpen = !m_lists.isEmpty();
            break;
        case MD_BLOCK_CODE: addCode(take().text); break;
        case MD_BLOCK_QUOTE:
            if (const auto quote = std::exchange(m_quote, std::nullopt); quote && !quote->lines.isEmpty())
                blocks << *quote;
            break;
        case MD_BLOCK_TH:
        case MD_BLOCK_TD: m_row << take(); break;
        case MD_BLOCK_TR:
            if (m_table->headers.isEmpty())
                m_table->headers = std::exchange(m_row, {});
            else
                m_table->rows << std::exchange(m_row, {});
            break;
        case MD_BLOCK_TABLE: blocks << *std::exchange(m_table, std::nullopt); break;
        default: break;
        }
    }

    void enterSpan(MD_SPANTYPE type, const void *detail)
    {
        using enum MarkedText::Mark::Kind;
        const auto start = m_text.text.size();
        switch (type) {
        case MD_SPAN_CODE: m_open << MarkedText::Mark{Code, start}; break;
        case MD_SPAN_STRONG: m_open << MarkedText::Mark{Strong, start}; break;
        case MD_SPAN_DEL: m_open << MarkedText::Mark{Struck, start}; break;
        case MD_SPAN_A:
            m_open << MarkedText::Mark{Link, start, 0,
                                       attributeText(static_cast<const MD_SPAN_A_DETAIL *>(detail)->href)};
            break;
        default: m_open << MarkedText::Mark{Emphasis, start}; break;
        }
        m_isPicture.push_back(type == MD_SPAN_IMG);
    }

    void leaveSpan()
    {
        MarkedText::Mark mark = m_open.takeLast();
        mark.length = m_text.text.size() - mark.start;
        const bool isPicture = m_isPicture.back();
        m_isPicture.pop_back();
        if (mark.length > 0 && !isPicture)
            m_text.marks << mark;
    }

    void addText(MD_TEXTTYPE type, const QString &text)
    {
        switch (type) {
        case MD_TEXT_NULLCHAR: m_text.text += QChar::ReplacementCharacter; break;
        case MD_TEXT_ENTITY: m_text.text += HtmlEntity::character(text); break;
        case MD_TEXT_BR: addLineBreak(true); break;
        case MD_TEXT_SOFTBR: addLineBreak(m_text.text.size() - m_lineStart < fullLine); break;
        case MD_TEXT_CODE: m_text.text += m_table ? QString(text).replace("\\|"_L1, "|"_L1) : text; break;
        default: m_text.text += text; break;
        }
    }

private:
    void addLineBreak(bool isMeant)
    {
        if (m_quote)
            return endQuoteLine();
        m_text.text += isMeant ? QChar(QChar::LineSeparator) : QChar(u' ');
        m_lineStart = m_text.text.size();
    }

    /// Emphasis may go on in the next line.
    void endQuoteLine()
    {
        const QList<MarkedText::Mark> open = m_open;
        for (MarkedText::Mark mark : open) {
            mark.length = m_text.text.size() - mark.start;
            m_text.marks << mark;
        }
        m_quote->lines << take();
        for (MarkedText::Mark &mark : m_open)
            mark.start = 0;
    }

    MarkedText take()
    {
        m_lineStart = 0;
        stableSort(m_text.marks, [](const MarkedText::Mark &mark) { return mark.start; });
        return std::exchange(m_text, {});
    }

    void addProse(const MarkedText &text)
    {
        if (!text.text.isEmpty())
            blocks << (blocks.isEmpty() ? ChatBlock(Lead{text}) : Paragraph{text});
    }

    void addCode(QString code)
    {
        code.replace(tab, u'\t');
        if (code.endsWith(u'\n'))
            code.chop(1);
        if (!code.trimmed().isEmpty())
            blocks << Code{code.split(u'\n'), m_language};
    }

    void addItem()
    {
        m_hasMarker = false;
        int &number = m_lists.last();
        const QString marker = number < 0 ? u"•"_s : QString::number(number++) + u'.';
        const MarkedText text = take();
        if (text.text.isEmpty()) // has no words yet
            return;
        auto *list = blocks.isEmpty() || !m_isListOpen ? nullptr : std::get_if<Bullets>(&blocks.last());
        if (!list)
            list = &std::get<Bullets>(blocks.emplaceBack(Bullets()));
        m_isListOpen = true;
        list->items << Item{text, marker, int(m_lists.size()) - 1};
    }

    QList<int> m_lists; ///< the next number of each that is open, or -1
    bool m_isListOpen = false;
    bool m_hasMarker = false; ///< of an item whose text is still being read
    QString m_language; ///< of the code
    MarkedText m_text;
    qsizetype m_lineStart = 0;
    QList<MarkedText::Mark> m_open;
    std::vector<bool> m_isPicture; ///< of what is open: its description is text like any other
    std::optional<Quote> m_quote;
    std::optional<Table> m_table;
    QList<MarkedText> m_row;
};

BlockWriter &writer(void *data)
{
    return *static_cast<BlockWriter *>(data);
}

} // namespace

QList<ChatBlock> Markdown::read(const QString &text)
{
    const QByteArray utf8 = repaired(text).toUtf8();
    BlockWriter blocks;
    const MD_PARSER parser{
        .flags = MD_FLAG_TABLES | MD_FLAG_STRIKETHROUGH | MD_FLAG_NOHTML | MD_FLAG_NOINDENTEDCODEBLOCKS
            | MD_FLAG_COLLAPSEWHITESPACE,
        .enter_block = [](MD_BLOCKTYPE type, void *detail,
                          void *data) { return writer(data).enterBlock(type, detail), 0; },
        .leave_block = [](MD_BLOCKTYPE type, void *, void *data) { return writer(data).leaveBlock(type), 0; },
        .enter_span = [](MD_SPANTYPE type, void *detail,
                         void *data) { return writer(data).enterSpan(type, detail), 0; },
        .leave_span = [](MD_SPANTYPE, void *, void *data) { return writer(data).leaveSpan(), 0; },
        .text = [](MD_TEXTTYPE type, const MD_CHAR *piece, MD_SIZE size,
                   void *data) { return writer(data).addText(type, QString::fromUtf8(piece, qsizetype(size))), 0; },
    };
    md_parse(utf8.constData(), MD_SIZE(utf8.size()), &parser, &blocks);
    return blocks.blocks.isEmpty() ? QList<ChatBlock>{Lead{}} : blocks.blocks;
}
