#include "Notch/Chat/ChatBodyModel.h"

#include "Island/Chat/ChatSection.h"
#include "Island/Chat/FormattedChatBody.h"
#include "Platform/Platform.h"
#include "Voice/SpeechSanitizer.h"

using namespace std::chrono_literals;

constexpr auto restBetweenReadings = 40ms;
/// In characters. Laying out many more would hold up a frame.
constexpr qsizetype longestBatch = 3000;

ChatBodyModel::ChatBodyModel()
{
    connect(this, &ChatBodyModel::messageChanged, this, [this] {
        if (!m_isResting)
            read();
    });
}

void ChatBodyModel::read()
{
    const bool hasChanged = message().text != m_readText;
    m_isResting = hasChanged || m_shownLength < m_display.size();
    if (!m_isResting)
        return;
    if (hasChanged) {
        m_readText = message().text;
        m_display = SpeechSanitizer::sanitizeForChat(m_readText, SpeechSanitizer::Length::Whole);
        if (m_display.isEmpty()) // a streaming reply begins with its spoken line
            m_display = SpeechSanitizer::sanitizeForChat(SpeechSanitizer::stripSpeakChatLabels(m_readText),
                                                         SpeechSanitizer::Length::Whole);
    }

    // An older reply has its whole height at once, or it would jump while the user scrolls to it.
    Clock &clock = *Platform::current().clock;
    const bool isArriving = message().at > clock.now().addSecs(-1);
    const qsizetype batchEnd = isArriving ? m_display.indexOf(u'\n', m_shownLength + longestBatch) : -1;
    m_shownLength = batchEnd < 0 ? m_display.size() : batchEnd;
    assign(ChatSection::of(FormattedChatBody::parse(m_display.first(m_shownLength))));
    clock.after(restBetweenReadings, this, [this] { read(); });
}

#include "moc_ChatBodyModel.cpp"
