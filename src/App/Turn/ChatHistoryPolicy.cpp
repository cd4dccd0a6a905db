#include "App/Turn/ChatHistoryPolicy.h"

#include "App/Turn/TurnTextPolicy.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Text.h"
#include "Voice/SpeechSanitizer.h"

#include <QJsonObject>

using namespace Qt::StringLiterals;
using Role = OrchestratorChatMessage::Role;

namespace {

constexpr qsizetype mostLines = 20;

QJsonObject message(QLatin1StringView role, const QString &content)
{
    return {{"role"_L1, role}, {"content"_L1, content}};
}

bool isBlank(const QString &text)
{
    return text.isEmpty() || text == OrchestratorChatMessage::placeholder;
}

bool belongsToRunningTurn(const OrchestratorChatMessage &line, const QString &question)
{
    const QString text = line.text.trimmed();
    switch (line.role) {
    case Role::User: return text.compare(question, Qt::CaseInsensitive) == 0;
    case Role::Assistant: return isBlank(text);
    case Role::System: break;
    }
    return true;
}

/// Empty for a line that is no answer.
QString formerAnswer(const QString &text)
{
    const QString shown = SpeechSanitizer::sanitizeForChat(text).trimmed();
    const bool isNote = TurnTextPolicy::isToolUnlockBanner(shown) || TurnTextPolicy::isVerificationFailOnly(shown);
    return isNote ? QString() : Text::clipped(shown, 900, 897);
}

} // namespace

QJsonArray ChatHistoryPolicy::orchestratorChatHistoryForLLM(QList<OrchestratorChatMessage> chat,
                                                            const QString &excludingUserText)
{
    while (!chat.isEmpty() && belongsToRunningTurn(chat.constLast(), excludingUserText.trimmed()))
        chat.removeLast();

    QJsonArray history;
    for (const OrchestratorChatMessage &line : chat.last(std::min(chat.size(), mostLines))) {
        const bool isUser = line.role == Role::User;
        const QString said = line.text.trimmed();
        if (line.role == Role::System || isBlank(said))
            continue;
        if (const QString text = isUser ? said : formerAnswer(said); !text.isEmpty())
            history << message(isUser ? "user"_L1 : "assistant"_L1,
                               ChatTurnOrigins::fencedHistoryLine(text, line.origin));
    }
    return history;
}

QJsonArray ChatHistoryPolicy::priorMessagesForTurn(QJsonArray history,
                                                   const std::optional<VoiceThreadPolicy::Handoff> &handoff)
{
    if (handoff && !handoff->note.isEmpty()) {
        history.prepend(message("assistant"_L1, u"Understood."_s));
        history.prepend(message("user"_L1, VoiceThreadPolicy::handoffSystemBlock(*handoff)));
    }
    return history;
}
