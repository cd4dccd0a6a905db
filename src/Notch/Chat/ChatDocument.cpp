/*
 * Keeps a text document in step with the lines of a section, and turns lines back into Markdown
 * for the clipboard. A new section or a new look becomes edits, and `apply` carries out each: it
 * removes old lines, has `write` insert new ones and moves the records of what lies below.
 * `m_shown`, `m_lineEnds` and `m_links` describe the document as it stands, so nothing else may
 * change its text. Until `writeInto` brings a document, a section is only kept.
 */
#include "Notch/Chat/ChatDocument.h"

#include "App/Activity/ActivityState.h"
#include "Island/Chat/ChatLinkPolicy.h"
#include "Notch/AppForQml.h"
#include "Notch/Chat/ChatFormats.h"
#include "Notch/Chat/TextBatch.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"

#include <QTextCursor>

#include <ranges>

using namespace Qt::StringLiterals;

ChatDocument::ChatDocument()
{
    // The formats hold finished colours and pixel sizes, so a new theme or text scale shows only
    // once all lines are written again.
    const PresentationState *presentation = AppForQml::state->presentation();
    for (const auto changed : {&PresentationState::islandThemeChanged, &PresentationState::uiTextScaleChanged})
        connect(presentation, changed, this, [this] { writeAll(); });
}

void ChatDocument::setSection(const ChatSection &section)
{
    if (section.lines == m_section.lines)
        return;
    m_section = section;
    // One edit may cover only part of the way, so edits follow until the lines agree; each must
    // bring `m_shown` closer, or this would not end.
    while (m_document && m_shown != m_section.lines)
        apply(ChatEdit::towards(m_section.lines, m_shown));
}

void ChatDocument::writeInto(QQuickTextDocument *document)
{
    m_document = TextBatch::documentIn(*document);
    writeAll();
}

void ChatDocument::writeAll()
{
    if (m_document)
        apply({.removed = m_shown.size(), .lines = m_section.lines});
}

// `m_lineEnds` holds the position behind each line's last character, before the break. With lines
// "ab", "cde" and "f" the ends are 2, 6 and 8. Replacing "cde" by "xy" removes 2 to 6, the break
// above included, as `write` adds a break of its own; the cursor then stands at 5, the shift is -1
// and the last end becomes 7.
void ChatDocument::apply(const ChatEdit &edit)
{
    const qsizetype firstBelow = edit.first + edit.removed;
    // For the first line the index is -1, for which `value` gives 0, the start of the document.
    const int start = m_lineEnds.value(edit.first - 1), end = m_lineEnds.value(firstBelow - 1);
    const QList<int> endsBelow = m_lineEnds.mid(firstBelow);
    QList<Link> linksBelow = m_links;
    linksBelow.removeIf([end](const Link &link) { return link.end <= end; });
    m_lineEnds.resize(edit.first);
    m_links.removeIf([start](const Link &link) { return link.end > start; });

    QTextCursor cursor(m_document);
    cursor.beginEditBlock();
    cursor.setPosition(start);
    cursor.setPosition(end, QTextCursor::KeepAnchor);
    cursor.removeSelectedText();
    for (const ChatLine &line : edit.lines) {
        write(cursor, line);
        m_lineEnds << cursor.position();
    }
    const int shift = cursor.position() - end;
    for (const int lineEnd : endsBelow)
        m_lineEnds << lineEnd + shift;
    for (const Link &link : std::as_const(linksBelow))
        m_links << Link{link.start + shift, link.end + shift, link.url, link.isNamed};
    // The records are complete before the edit block ends and `written` is sent, as listeners may
    // then read `links` and `code`.
    m_shown = m_shown.first(edit.first) + edit.lines + m_shown.mid(firstBelow);
    cursor.endEditBlock();
    Q_EMIT written();
}

/// Puts isolates around code in text that runs from the right: "sort()" would have its brackets on the wrong side.
static ChatLine withCodeApart(ChatLine line)
{
    auto &[text, marks] = line.text;
    if (line.isCode() || !text.isRightToLeft())
        return line;
    // The marks change in the loop, so it walks a copy. From the last code to the first, the
    // insertions leave the positions of those still to come valid.
    const QList<MarkedText::Mark> written = marks;
    for (const MarkedText::Mark &code : written | std::views::reverse) {
        if (code.kind != MarkedText::Mark::Kind::Code)
            continue;
        const qsizetype codeEnd = code.start + code.length;
        text.insert(codeEnd, u'\u2069').insert(code.start, u'\u2066');
        // Code from 4 to 10 gets its isolates at 4 and 11, and its mark moves to 5 to 11, leaving
        // them outside. A mark that began at 10 begins at 12, one that ended at 4 stays, and one
        // around the code grows by two.
        for (MarkedText::Mark &mark : marks) {
            const qsizetype end = mark.start + mark.length;
            mark.start += (mark.start >= code.start) + (mark.start >= codeEnd);
            mark.length = end + (end > code.start) + (end > codeEnd) - mark.start;
        }
    }
    return line;
}

void ChatDocument::write(QTextCursor &cursor, const ChatLine &written)
{
    const ChatLine line = withCodeApart(written);
    const QTextCharFormat format = ChatFormats::text(line.style);
    // A document has one block from the start, which the first line takes; a later line adds its
    // own.
    if (m_lineEnds.isEmpty())
        cursor.setBlockFormat(ChatFormats::block(line));
    else
        cursor.insertBlock(ChatFormats::block(line), format);

    // The tabs lead to the stops that `ChatFormats::block` sets, and `asWritten` finds the text
    // again behind the second one.
    const bool isItem = !line.marker.isEmpty();
    if (isItem)
        cursor.insertText(u'\t' + line.marker + u'\t', ChatFormats::marker());
    // A list item runs from the left, where its marker is; the isolate lets its text run from the right.
    const bool isIsolated = isItem && line.text.text.isRightToLeft();
    if (isIsolated)
        cursor.insertText(u"\u2067"_s, format);
    const QList<Link> links = linksIn(line);
    for (const Link &link : links)
        m_links << Link{cursor.position() + link.start, cursor.position() + link.end, link.url, link.isNamed};

    // Of the three characters of a keycap emoji, U+FE0F must stand last: Qt 6.4 sees no picture otherwise.
    const QString text = QString(line.text.text).replace(u"\uFE0F\u20E3"_s, u"\u20E3\uFE0F"_s);
    // Cuts the text wherever a format begins or ends, so that one format holds for a whole run. In
    // ten characters with strong text from 2 to 6 and a link from 4 to 8, the edges 0, 2, 4, 6, 8
    // and 10 give five runs, and the one from 4 to 6 gets both formats.
    QList<qsizetype> edges{0, text.size()};
    for (const MarkedText::Mark &mark : line.text.marks)
        edges << mark.start << mark.start + mark.length;
    for (const Link &link : links)
        edges << link.start << link.end;
    QSet<qsizetype> emoji;
    for (const auto &[start, length] : ChatFormats::emojiIn(text)) {
        edges << start << start + length;
        emoji << start;
    }
    std::ranges::sort(edges);
    for (qsizetype index = 1; index < edges.size(); ++index) {
        const qsizetype start = edges[index - 1], end = edges[index];
        if (start == end)
            continue;
        QTextCharFormat run = format;
        for (const MarkedText::Mark &mark : line.text.marks) {
            if (mark.start <= start && end <= mark.start + mark.length)
                run = ChatFormats::marked(run, mark.kind);
        }
        for (const Link &link : links) {
            if (link.start <= start && end <= link.end)
                run = ChatFormats::link(run, link.url);
        }
        // Comes last, so that the emoji font replaces that of code.
        if (emoji.contains(start))
            run = ChatFormats::emoji(run);
        cursor.insertText(text.sliced(start, end - start), run);
    }
    if (isIsolated)
        cursor.insertText(u"\u2069"_s, format);
}

/// The links that the brain wrote, and plain addresses in the text.
QList<ChatDocument::Link> ChatDocument::linksIn(const ChatLine &line)
{
    QList<Link> links;
    for (const MarkedText::Mark &mark : line.text.marks) {
        if (mark.kind != MarkedText::Mark::Kind::Link)
            continue;
        // The target must be one link from its first character on; otherwise the words get no link
        // here, though the search below still looks through them.
        if (const auto written = ChatLinkPolicy::linksIn(mark.url); written.size() == 1 && written[0].start == 0)
            links << Link{mark.start, mark.start + mark.length, written[0].url.toString(QUrl::FullyEncoded),
                          !mark.url.contains(line.text.text.sliced(mark.start, mark.length))};
    }
    const QList<Link> marked = links;
    for (const auto &[start, length, url] : ChatLinkPolicy::linksIn(line.text.text)) {
        const bool isMarked = std::ranges::any_of(
            marked, [&](const Link &link) { return link.start < start + length && start < link.end; });
        // in code it is rather a login: ssh ann@build.example.org
        if (!isMarked && !(line.isCode() && url.scheme() == "mailto"_L1))
            links << Link{start, start + length, url.toString(QUrl::FullyEncoded)};
    }
    // `written` and `copy` insert addresses from the back and rely on this order.
    std::ranges::sort(links, {}, &Link::start);
    return links;
}

QVariantList ChatDocument::links() const
{
    QVariantList links;
    for (const Link &link : m_links)
        links << QVariantMap{{u"start"_s, link.start}, {u"end"_s, link.end}, {u"url"_s, link.url}};
    return links;
}

// Undoes what `write` changed for the layout: keycaps get their usual order back and isolates go,
// except in code, where `withCodeApart` adds none. A "•" at level 2 becomes six spaces and "- ".
static QString asWritten(const ChatLine &line, QString text)
{
    text.replace(QChar::LineSeparator, u'\n').replace(u"\u20E3\uFE0F"_s, u"\uFE0F\u20E3"_s);
    if (!line.isCode())
        text.remove(u'\u2066').remove(u'\u2067').remove(u'\u2069');
    if (line.marker.isEmpty())
        return text;
    if (!text.startsWith(u'\t')) // the selection begins behind the marker
        return text;
    const QString marker = line.marker == u"•" ? u"-"_s : line.marker;
    return QString(3 * line.level, u' ') + marker + u' ' + text.section(u'\t', 2);
}

static QLatin1StringView gapAbove(const ChatLine &line)
{
    return line.style == ChatLine::Style::Item || line.style == ChatLine::Style::CodeLine ? "\n"_L1 : "\n\n"_L1;
}

QString ChatDocument::written(const ChatSection &section)
{
    const auto writtenLine = [](const ChatLine &line) {
        QString text = line.text.text;
        const QList<Link> links = linksIn(line);
        // From the back, so that an inserted address doesn't move the links before it.
        for (const Link &link : std::views::reverse(links)) {
            if (link.isNamed)
                text.insert(link.end, u" (%1)"_s.arg(link.url));
        }
        return asWritten(line, line.marker.isEmpty() ? text : u'\t' + line.marker + u'\t' + text);
    };
    QString written;
    for (qsizetype index = 0; index < section.lines.size(); ++index) {
        const ChatLine &line = section.lines[index];
        written += index == 0 ? ""_L1 : gapAbove(line);
        if (line.style == ChatLine::Style::FirstCodeLine)
            written += "```"_L1 + line.language + u'\n';
        written += writtenLine(line);
        const bool goesOn =
            index + 1 < section.lines.size() && section.lines[index + 1].style == ChatLine::Style::CodeLine;
        if (line.isCode() && !goesOn)
            written += "\n```"_L1;
    }
    for (const QList<ChatLine> &row : section.tableRows) {
        written += written.isEmpty() ? "|"_L1 : "\n|"_L1;
        for (const ChatLine &cell : row)
            written += u' ' + writtenLine(cell).replace(u'|', "\\|"_L1).replace(u'\n', u' ') + " |"_L1;
        if (&row == &section.tableRows.constFirst())
            written += "\n|"_L1 + u" --- |"_s.repeated(row.size());
    }
    return written;
}

// Unlike `written`, this adds no fences around code. With line ends at 2 and 6, a selection from 0
// to 3 takes only the first line, as the second starts at 3.
void ChatDocument::copy(int start, int end) const
{
    QString copied;
    QTextCursor cursor(m_document);
    for (qsizetype index = 0; index < m_shown.size(); ++index) {
        const int lineStart = index == 0 ? 0 : m_lineEnds[index - 1] + 1;
        // Leaves out the line break that three clicks select too: pasted with it, a command would run at once.
        if (m_lineEnds[index] < start || lineStart >= end)
            continue;
        const ChatLine &line = m_shown[index];
        if (lineStart > start)
            copied += gapAbove(line);
        cursor.setPosition(std::max(start, lineStart));
        cursor.setPosition(std::min(end, m_lineEnds[index]), QTextCursor::KeepAnchor);
        QString text = cursor.selectedText();
        for (const Link &link : std::views::reverse(m_links)) {
            const bool isSelected = cursor.selectionStart() <= link.start && link.end <= cursor.selectionEnd();
            if (isSelected && link.isNamed)
                text.insert(link.end - cursor.selectionStart(), u" (%1)"_s.arg(link.url));
        }
        copied += asWritten(line, text);
    }
    Platform::current().pasteboard->setText(copied);
}

QList<QPoint> ChatDocument::code() const
{
    QList<QPoint> blocks;
    for (qsizetype index = 0; index < m_shown.size(); ++index) {
        if (m_shown[index].style == ChatLine::Style::FirstCodeLine)
            blocks << QPoint(index == 0 ? 0 : m_lineEnds[index - 1] + 1, 0);
        // A block grows line by line and relies on its `FirstCodeLine` having come before: `last`
        // must not meet an empty list.
        if (m_shown[index].isCode())
            blocks.last().setY(m_lineEnds[index]);
    }
    return blocks;
}

void ChatDocument::open(const QString &url)
{
    if (!KeyFocus::shared().open(QUrl(url)))
        AppForQml::state->activity()->setStatusMessage(u"No program could open the link."_s);
}

#include "moc_ChatDocument.cpp"
