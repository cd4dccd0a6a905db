#include "Notch/Chat/ChatBodyModel.h"

#include "Island/Chat/ChatSection.h"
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
    const bool hasChanged = message().answer() != m_answer;
    m_isResting = hasChanged || m_shownLength < m_text.size();
    if (!m_isResting)
        return;
    if (hasChanged) {
        m_answer = message().answer();
        TurnAnswer shown = m_answer;
        if (!shown.isShownWhole)
            shown.display = SpeechSanitizer::cutForDisplay(shown.display);
        m_text = shown.shown();
    }

    // An older reply has its whole height at once, or it would jump while the user scrolls to it.
    Clock &clock = *Platform::current().clock;
    const bool isArriving = message().at > clock.now().addSecs(-1);
    const qsizetype batchEnd = isArriving ? m_text.indexOf(u'\n', m_shownLength + longestBatch) : -1;
    m_shownLength = batchEnd < 0 ? m_text.size() : batchEnd;
    assign(ChatSection::of(m_blocks.read(m_text.first(m_shownLength))));
    clock.after(restBetweenReadings, this, [this] { read(); });
}

#include "moc_ChatBodyModel.cpp"
