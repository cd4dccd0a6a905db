#include "Notch/Chat/ChatDocument.h"

#include "App/Activity/ActivityState.h"
#include "Island/Chat/ChatLinkPolicy.h"
#include "Notch/AppForQml.h"
#include "Notch/Chat/ChatFormats.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Platform.h"

#include <QTextCursor>

using namespace Qt::StringLiterals;

ChatDocument::ChatDocument()
{
    const PresentationState *presentation = AppForQml::state->presentation();
    for (const auto changed : {&PresentationState::islandThemeChanged, &PresentationState::uiTextScaleChanged})
        connect(presentation, changed, this, [this] { writeAll(); });
}

void ChatDocument::setSection(const ChatSection &section)
{
    if (section.lines == m_section.lines)
        return;
    m_section = section;
    while (m_document && m_shown != m_section.lines)
        apply(ChatEdit::towards(m_section.lines, m_shown));
}

void ChatDocument::writeInto(QQuickTextDocument *document)
{
    m_document = document->textDocument();
    m_document->setUndoRedoEnabled(false);
    writeAll();
}

void ChatDocument::writeAll()
{
    if (m_document)
        apply({.removed = m_shown.size(), .lines = m_section.lines});
}

void ChatDocument::apply(const ChatEdit &edit)
{
    const qsizetype firstBelow = edit.first + edit.removed;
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
        m_links << Link{link.start + shift, link.end + shift, link.url};
    m_shown = m_shown.first(edit.first) + edit.lines + m_shown.mid(firstBelow);
    cursor.endEditBlock();
    Q_EMIT written();
}

void ChatDocument::write(QTextCursor &cursor, const ChatLine &line)
{
    const QTextCharFormat format = ChatFormats::text(line.style);
    if (m_lineEnds.isEmpty())
        cursor.setBlockFormat(ChatFormats::block(line));
    else
        cursor.insertBlock(ChatFormats::block(line), format);

    const bool isItem = !line.marker.isEmpty();
    if (isItem)
        cursor.insertText(u'\t' + line.marker + u'\t', ChatFormats::marker());
    // An item runs from the left, where its marker is; an isolate lets its text keep the other direction.
    const QString text = isItem && line.text.isRightToLeft() ? u'\u2067' + line.text + u'\u2069' : line.text;

    const bool isHeading = line.style == ChatLine::Style::Heading; // in capitals, which would spoil an address
    const bool isCode = line.style == ChatLine::Style::FirstCodeLine || line.style == ChatLine::Style::CodeLine;
    qsizetype done = 0;
    for (const auto &[start, length, url] : isHeading ? QList<ChatLink>() : ChatLinkPolicy::linksIn(text)) {
        if (isCode && url.scheme() == "mailto"_L1) // it rather is a login: ssh ann@build.example.org
            continue;
        cursor.insertText(text.mid(done, start - done), format);
        m_links << Link{cursor.position(), cursor.position() + length, url.toString(QUrl::FullyEncoded)};
        cursor.insertText(text.mid(start, length), ChatFormats::link(format, m_links.constLast().url));
        done = start + length;
    }
    cursor.insertText(text.mid(done), format);
}

QVariantList ChatDocument::links() const
{
    QVariantList links;
    for (const auto &[start, end, url] : m_links)
        links << QVariantMap{{u"start"_s, start}, {u"end"_s, end}, {u"url"_s, url}};
    return links;
}

static QString asWritten(const ChatLine &line, QString text)
{
    text.replace(QChar::LineSeparator, u'\n');
    if (line.marker.isEmpty())
        return text;
    text.remove(u'\u2067').remove(u'\u2069');
    if (!text.startsWith(u'\t')) // only the end of the item was selected
        return text;
    const QString marker = line.marker == u"•" ? u"-"_s : line.marker;
    return QString(3 * line.level, u' ') + marker + u' ' + text.section(u'\t', 2);
}

void ChatDocument::copy(int start, int end) const
{
    QString copied;
    QTextCursor cursor(m_document);
    for (qsizetype index = 0; index < m_shown.size(); ++index) {
        const int lineStart = index == 0 ? 0 : m_lineEnds[index - 1] + 1;
        if (m_lineEnds[index] < start || lineStart > end)
            continue;
        const ChatLine &line = m_shown[index];
        if (lineStart > start)
            copied +=
                line.style == ChatLine::Style::Item || line.style == ChatLine::Style::CodeLine ? "\n"_L1 : "\n\n"_L1;
        cursor.setPosition(std::max(start, lineStart));
        cursor.setPosition(std::min(end, m_lineEnds[index]), QTextCursor::KeepAnchor);
        copied += asWritten(line, cursor.selectedText());
    }
    Platform::current().pasteboard->setText(copied);
}

void ChatDocument::open(const QString &url)
{
    if (!Platform::current().opener->open(QUrl(url)))
        AppForQml::state->activity()->setStatusMessage(u"No program could open the link."_s);
}

#include "moc_ChatDocument.cpp"
