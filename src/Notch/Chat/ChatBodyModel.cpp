#include "Notch/Chat/ChatBodyModel.h"

#include "Island/Chat/ChatSection.h"
#include "Island/Chat/FormattedChatBody.h"
#include "Platform/Platform.h"
#include "Voice/SpeechSanitizer.h"

using namespace std::chrono_literals;

constexpr auto restBetweenReadings = 40ms;

void ChatBodyModel::setText(const QString &text)
{
    m_text = text;
    Q_EMIT textChanged();
    if (!m_isResting)
        read();
}

void ChatBodyModel::read()
{
    m_isResting = m_text != m_readText;
    if (!m_isResting)
        return;
    m_readText = m_text;
    assign(ChatSection::of(FormattedChatBody::parse(SpeechSanitizer::sanitizeForDisplay(m_text))));
    Platform::current().clock->after(restBetweenReadings, this, [this] { read(); });
}

#include "moc_ChatBodyModel.cpp"
