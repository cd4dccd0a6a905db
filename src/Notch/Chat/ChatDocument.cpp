#include "Notch/Chat/ChatDocument.h"

#include "App/Activity/ActivityState.h"
#include "Island/Chat/ChatLinkPolicy.h"
#include "Notch/AppForQml.h"
#include "Notch/Chat/ChatFormats.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Platform.h"

#include <QTextCursor>

using namespace Qt::StringLiterals;

ChatDocument::ChatDocument()
{
    const PresentationState *presentation = AppForQml::state->presentation();
    for (const auto changed : {&PresentationState::islandThemeChanged, &PresentationState::uiTextScaleChanged})
        connect(presentation, changed, this, [this] { writeFrom(0); });
}

void ChatDocument::setSection(const ChatSection &section)
{
    if (section.lines == m_section.lines)
        return;
    const qsizetype unchanged =
        std::mismatch(section.lines.cbegin(), section.lines.cend(), m_section.lines.cbegin(), m_section.lines.cend())
            .first
        - section.lines.cbegin();
    m_section = section;
    writeFrom(unchanged);
}

void ChatDocument::writeInto(QQuickTextDocument *document)
{
    m_document = document->textDocument();
    m_document->setUndoRedoEnabled(false);
    writeFrom(0);
}

void ChatDocument::writeFrom(qsizetype firstLine)
{
    if (!m_document)
        return;
    m_lineEnds.resize(firstLine);
    const int keptEnd = m_lineEnds.isEmpty() ? 0 : m_lineEnds.constLast();
    m_links.removeIf([keptEnd](const Link &link) { return link.end > keptEnd; });

    QTextCursor cursor(m_document);
    cursor.beginEditBlock();
    cursor.setPosition(keptEnd);
    cursor.movePosition(QTextCursor::End, QTextCursor::KeepAnchor);
    cursor.removeSelectedText();
    for (const ChatLine &line : m_section.lines.mid(firstLine)) {
        write(cursor, line);
        m_lineEnds << cursor.position();
    }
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
    qsizetype done = 0;
    for (const auto &[start, length, url] : isHeading ? QList<ChatLink>() : ChatLinkPolicy::linksIn(text)) {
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

void ChatDocument::open(const QString &url)
{
    if (!Platform::current().opener->open(QUrl(url)))
        AppForQml::state->activity()->setStatusMessage(u"No program could open the link."_s);
}

#include "moc_ChatDocument.cpp"
