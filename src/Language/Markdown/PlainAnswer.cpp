/*
 * Flattens blocks into plain text, with a blank line between them. The overload of `of` for blocks
 * sends each through the visitor Lines, which lays out its kind and hands marked text to the other
 * overload. That one drops the marks but keeps web addresses that the words don't show.
 */
#include "Language/Markdown/PlainAnswer.h"

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

namespace {

struct Lines
{
    // Takes the kinds that have no overload of their own below and hold their words in `text`.
    QString operator()(const auto &prose) const { return PlainAnswer::of(prose.text); }

    QString operator()(const Bullets &list) const
    {
        QStringList lines;
        // Indents stop at level 4, so at eight spaces.
        for (const auto &[text, marker, level] : list.items)
            lines << QString(2 * std::min(level, 4), u' ') + marker + u' ' + PlainAnswer::of(text);
        return lines.join(u'\n');
    }

    QString operator()(const Quote &quote) const
    {
        QStringList lines;
        for (const MarkedText &line : quote.lines)
            lines << "> "_L1 + PlainAnswer::of(line);
        return lines.join(u'\n');
    }

    QString operator()(const Table &table) const
    {
        QStringList lines;
        QList<QList<MarkedText>> rows = table.rows;
        rows.prepend(table.headers);
        for (const QList<MarkedText> &row : std::as_const(rows)) {
            QStringList cells;
            for (const MarkedText &cell : row)
                cells << PlainAnswer::of(cell);
            lines << cells.join(" | "_L1);
        }
        return lines.join(u'\n');
    }

    QString operator()(const Code &code) const { return code.lines.join(u'\n'); }
};

} // namespace

QString PlainAnswer::of(const QList<ChatBlock> &blocks)
{
    QStringList parts;
    for (const ChatBlock &block : blocks)
        parts << std::visit(Lines(), block);
    return parts.join("\n\n"_L1);
}

QString PlainAnswer::of(const MarkedText &text)
{
    QString plain = text.text;
    // From the last mark to the first, as an inserted address shifts all that follows it. This
    // relies on marks sorted by start, as BlockWriter::take() leaves them.
    for (auto mark = text.marks.crbegin(); mark != text.marks.crend(); ++mark) {
        const bool isWebLink = mark->kind == MarkedText::Mark::Kind::Link && mark->url.startsWith("http"_L1);
        if (isWebLink && !mark->url.contains(plain.mid(mark->start, mark->length)))
            plain.insert(mark->start + mark->length, u" (%1)"_s.arg(mark->url));
    }
    return plain.replace(QChar::LineSeparator, u'\n');
}
