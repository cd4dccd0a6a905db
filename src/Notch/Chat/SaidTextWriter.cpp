/*
 * Copies the text of a message into a document, whole or in batches with a rest between them. A
 * new text clears the document and starts again at length 0, and the written length marks where
 * the next batch begins.
 */
#include "Notch/Chat/SaidTextWriter.h"

#include "Notch/Chat/TextBatch.h"
#include "Notch/Chat/TextFitting.h"
#include "Platform/Platform.h"

#include <QTextCursor>

SaidTextWriter::SaidTextWriter()
{
    connect(this, &SaidTextWriter::messageChanged, this, &SaidTextWriter::write);
}

void SaidTextWriter::writeInto(QQuickTextDocument *document)
{
    m_document = TextBatch::documentIn(*document);
    write();
}

void SaidTextWriter::write()
{
    if (!m_document || message().text == m_text)
        return;
    // Has to be taken before text and length are replaced: it tells that a timer is still to come.
    // That timer will write the new text, and writing here as well would start a second chain of
    // batches.
    const bool isWriting = m_writtenLength < m_text.size();
    m_text = message().text;
    m_comesInBatches = TextBatch::isNeeded(message().at);
    m_writtenLength = 0;
    m_document->clear();
    QTextBlockFormat format;
    format.setLineHeight(lineSpacing(), QTextBlockFormat::LineDistanceHeight);
    QTextCursor(m_document).setBlockFormat(format);
    if (!isWriting)
        writeMore();
}

void SaidTextWriter::writeMore()
{
    if (!m_document)
        return;
    const qsizetype end = m_comesInBatches ? TextBatch::end(m_text, m_writtenLength) : m_text.size();
    QTextCursor cursor(m_document);
    cursor.movePosition(QTextCursor::End);
    // Where the new text begins, so that emoji are looked for from this block on and not in the
    // whole document again.
    const int start = cursor.position();
    cursor.beginEditBlock();
    cursor.insertText(m_text.sliced(m_writtenLength, end - m_writtenLength));
    TextFitting::dressEmoji(*m_document, start);
    cursor.endEditBlock();
    m_writtenLength = end;
    if (end < m_text.size())
        Platform::current().clock->after(TextBatch::rest, this, [this] { writeMore(); });
}

#include "moc_SaidTextWriter.cpp"
