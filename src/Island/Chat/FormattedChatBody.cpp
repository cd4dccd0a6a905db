#include "Island/Chat/FormattedChatBody.h"

#include "Platform/Expression.h"
#include "Voice/SpeechSanitizer.h"

using namespace ChatBlocks;

namespace {

QStringList cellsOf(const QString &line)
{
    static const Expression separator(uR"(^\|?[\s:-]+\|[\s|:-]+$)");
    if (separator->match(line).hasMatch())
        return {};

    QStringList cells = line.split(u'|');
    for (QString &cell : cells)
        cell = cell.trimmed();
    if (cells.constFirst().isEmpty())
        cells.removeFirst();
    if (!cells.isEmpty() && cells.constLast().isEmpty())
        cells.removeLast();
    return cells;
}

std::optional<Table> parseTable(const QStringList &lines)
{
    QList<QStringList> rows;
    for (const QString &line : lines) {
        if (const QStringList cells = cellsOf(line); !cells.isEmpty())
            rows << cells;
    }
    if (rows.isEmpty() || rows.constFirst().size() < 2)
        return std::nullopt;
    return Table{rows.constFirst(), rows.mid(1)};
}

/// The list that a trimmed line would be on its own.
std::optional<Bullets> parseItem(const QString &line)
{
    static const Expression marker(uR"(^(?:[-*•]|(\d+)[\.\)])\s+)");
    const auto match = marker->match(line);
    if (!match.hasMatch())
        return std::nullopt;

    bool fits = false;
    const int number = match.capturedView(1).toInt(&fits);
    return Bullets{{line.mid(match.capturedEnd())}, match.hasCaptured(1), fits ? number : 1};
}

/// At most one of paragraph, list, table and code is pending.
class Parser
{
public:
    void read(const QString &rawLine)
    {
        const QString line = rawLine.trimmed();
        if (line == SpeechSanitizer::codeFence) {
            flush();
            m_isInCode = !m_isInCode;
        } else if (m_isInCode) {
            m_code.lines << rawLine;
        } else if (line.isEmpty()) {
            flush();
        } else if (SpeechSanitizer::isTableLine(line)) {
            append(m_tableLines, line);
        } else if (SpeechSanitizer::isSectionHeader(line)) {
            flush();
            m_blocks << Heading{line};
        } else if (const std::optional<Bullets> item = parseItem(line)) {
            append(*item);
        } else {
            append(m_paragraphLines, line);
        }
    }

    QList<ChatBlock> finish()
    {
        flush();
        return m_blocks;
    }

private:
    void append(QStringList &pending, const QString &line)
    {
        if (pending.isEmpty())
            flush();
        pending << line;
    }

    void append(const Bullets &item)
    {
        if (m_list) {
            m_list->items << item.items;
            return;
        }
        flush();
        m_list = item;
    }

    void flush()
    {
        if (!m_paragraphLines.isEmpty())
            emitProse(std::exchange(m_paragraphLines, {}).join(u' '));
        if (m_list)
            m_blocks << *std::exchange(m_list, std::nullopt);
        if (!m_tableLines.isEmpty())
            emitTable(std::exchange(m_tableLines, {}));
        if (!m_code.lines.isEmpty())
            m_blocks << std::exchange(m_code, {});
    }

    void emitTable(const QStringList &lines)
    {
        if (const std::optional<Table> table = parseTable(lines)) {
            m_blocks << *table;
            return;
        }
        for (const QString &line : lines)
            emitProse(line);
    }

    void emitProse(const QString &text) { m_blocks << (m_blocks.isEmpty() ? ChatBlock(Lead{text}) : Paragraph{text}); }

    QList<ChatBlock> m_blocks;
    QStringList m_paragraphLines;
    std::optional<Bullets> m_list;
    QStringList m_tableLines;
    Code m_code;
    bool m_isInCode = false;
};

} // namespace

QList<ChatBlock> FormattedChatBody::parse(const QString &text)
{
    Parser parser;
    for (const QString &line : text.split(u'\n'))
        parser.read(line);
    const QList<ChatBlock> blocks = parser.finish();
    return blocks.isEmpty() ? QList<ChatBlock>{Lead{}} : blocks;
}
