#include "Companion/HudMessageRow.h"

#include "Agent/OrchestratorChatMessage.h"
#include "Island/Chat/ChatFeedPolicy.h"
#include "Voice/SpeechSanitizer.h"

using namespace Qt::StringLiterals;
using Role = OrchestratorChatMessage::Role;

constexpr qsizetype mostRows = 4;

static QString displayText(const QString &reply)
{
    const QString shown = SpeechSanitizer::sanitizeForDisplay(reply);
    return shown.isEmpty() ? SpeechSanitizer::stripSpeakChatLabels(reply) : shown;
}

QList<HudMessageRow> HudMessageRow::tailOf(const QList<OrchestratorChatMessage> &chat, bool isBusy,
                                           const QString &personaName)
{
    QList<HudMessageRow> rows;
    for (const OrchestratorChatMessage &line : chat.last(std::min(chat.size(), mostRows))) {
        if (line.role == Role::User)
            rows << HudMessageRow{.id = line.idText(), .text = line.text};
        else
            rows << HudMessageRow{.id = line.idText(),
                                  .speaker = line.role == Role::System ? u"System"_s : personaName,
                                  .text = displayText(line.text)};
    }
    if (!isBusy)
        return rows;
    if (chat.isEmpty() || chat.last().role != Role::Assistant)
        rows << HudMessageRow{.id = u"hud-thinking"_s, .speaker = personaName, .isThinking = true};
    else if (ChatFeedPolicy::isChatEllipsisOnly(chat.last().text))
        rows.last() = {.id = rows.last().id, .speaker = personaName, .isThinking = true};
    return rows;
}

#include "moc_HudMessageRow.cpp"
