/*
 * Turns a reply into sections for a list, at a limited pace. A changed message starts `read`,
 * which shows a batch and calls itself again after a rest; changes that come meanwhile wait for
 * that next call. The chain ends when a call finds the answer unchanged and the text fully shown.
 */
#include "Notch/Chat/ChatBodyModel.h"

#include "Island/Chat/ChatSection.h"
#include "Notch/Chat/ChatDocument.h"
#include "Notch/Chat/TextBatch.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Platform.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;

ChatBodyModel::ChatBodyModel()
{
    connect(this, &ChatBodyModel::messageChanged, this, [this] {
        if (!m_isResting)
            read();
    });
}

void ChatBodyModel::read()
{
    const bool hasChanged = message().answer() != m_answer;
    m_isResting = hasChanged || m_shownLength < m_text.size();
    if (!m_isResting)
        return;
    if (hasChanged) {
        m_answer = message().answer();
        TurnAnswer shown = m_answer;
        if (!shown.isShownWhole)
            shown.display = SpeechSanitizer::cutForDisplay(shown.display);
        shown.question.clear(); // it is added below, as it is no markdown
        m_text = shown.shown();
    }

    m_shownLength = TextBatch::isNeeded(message().at) ? TextBatch::end(m_text, m_shownLength) : m_text.size();
    QList<ChatBlock> blocks = m_blocks.read(m_text.first(m_shownLength));
    // The question waits for the last batch, as it stands below the text; without text, it stands
    // alone.
    if (!m_answer.question.isEmpty() && m_shownLength == m_text.size()) {
        if (m_text.isEmpty())
            blocks.clear();
        blocks << ChatBlocks::Lead{m_answer.question};
    }
    assign(ChatSection::of(blocks));
    Platform::current().clock->after(TextBatch::rest, this, [this] { read(); });
}

void ChatBodyModel::copy() const
{
    QStringList sections;
    // Takes the rows shown so far, so a reply still being read is copied up to there.
    for (int row = 0; row < count(); ++row)
        sections << ChatDocument::written(data(index(row), ItemRole).value<ChatSection>());
    Platform::current().pasteboard->setText(sections.join("\n\n"_L1));
}

#include "moc_ChatBodyModel.cpp"
