#include "Language/Markdown/Markdown.h"

#include "Language/Markdown/MarkdownDialect.h"
#include "Platform/HtmlEntity.h"
#include "Platform/StableSort.h"

#include <md4c.h>

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

namespace {

/// Whoever wraps lines by hand does it beyond this length. A shorter line was ended on purpose, as in an address.
constexpr qsizetype fullLine = 60;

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
    explicit BlockWriter(const MarkdownDialect &source) : m_source(source) {}

    QList<ChatBlock> blocks;

    void enterBlock(MD_BLOCKTYPE type)
    {
        if (type == MD_BLOCK_QUOTE)
            m_quote = Quote();
        else if (type == MD_BLOCK_TABLE)
            m_table = Table();
        else if (type == MD_BLOCK_LI)
            m_isInItem = true;
    }

    void leaveBlock(MD_BLOCKTYPE type)
    {
        switch (type) {
        case MD_BLOCK_P:
            if (m_quote)
                endQuoteLine();
            else if (!m_isInItem)
                addProse(take());
            break;
        case MD_BLOCK_H: blocks << Heading{take()}; break;
        case MD_BLOCK_LI: addItem(take()); break;
        case MD_BLOCK_CODE:
            take();
            blocks << Code{m_source.codes.value(m_codeCount++)};
            break;
        case MD_BLOCK_QUOTE: blocks << *std::exchange(m_quote, std::nullopt); break;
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
        default: m_text.text += QString(text).remove(MarkdownDialect::edge); break;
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

    void addItem(const MarkedText &text)
    {
        m_isInItem = false;
        const MarkdownDialect::Item item = m_source.items.value(m_itemCount++);
        auto *list = blocks.isEmpty() || item.isFirst ? nullptr : std::get_if<Bullets>(&blocks.last());
        if (!list)
            list = &std::get<Bullets>(blocks.emplaceBack(Bullets()));
        list->items << Item{text, item.marker, item.level};
    }

    const MarkdownDialect &m_source;
    qsizetype m_itemCount = 0, m_codeCount = 0;
    bool m_isInItem = false;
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
    const MarkdownDialect source = MarkdownDialect::strict(text);
    const QByteArray utf8 = source.text.toUtf8();
    BlockWriter blocks(source);
    const MD_PARSER parser{
        .flags = MD_FLAG_TABLES | MD_FLAG_STRIKETHROUGH | MD_FLAG_NOHTML | MD_FLAG_NOINDENTEDCODEBLOCKS
            | MD_FLAG_COLLAPSEWHITESPACE,
        .enter_block = [](MD_BLOCKTYPE type, void *, void *data) { return writer(data).enterBlock(type), 0; },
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
