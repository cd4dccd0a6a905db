#include "Notch/Chat/ChatBodyModel.h"

#include "Island/Chat/ChatSection.h"
#include "Island/Chat/FormattedChatBody.h"
#include "Platform/Platform.h"
#include "Voice/SpeechSanitizer.h"

using namespace std::chrono_literals;

constexpr auto restBetweenReadings = 40ms;

ChatBodyModel::ChatBodyModel()
{
    connect(this, &ChatBodyModel::messageChanged, this, [this] {
        if (!m_isResting)
            read();
    });
}

void ChatBodyModel::read()
{
    m_isResting = message().text != m_readText;
    if (!m_isResting)
        return;
    m_readText = message().text;
    QString shown = SpeechSanitizer::sanitizeForChat(m_readText);
    if (shown.isEmpty()) // a streaming reply begins with its spoken line
        shown = SpeechSanitizer::sanitizeForChat(SpeechSanitizer::stripSpeakChatLabels(m_readText));
    assign(ChatSection::of(FormattedChatBody::parse(shown)));
    Platform::current().clock->after(restBetweenReadings, this, [this] { read(); });
}

#include "moc_ChatBodyModel.cpp"
