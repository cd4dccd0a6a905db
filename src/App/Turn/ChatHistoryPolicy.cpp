#include "App/Turn/ChatHistoryPolicy.h"

#include "Agent/Replies/ReplyNotes.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using Role = OrchestratorChatMessage::Role;

namespace {

constexpr qsizetype mostLines = 20;
constexpr qsizetype longestAnswer = 900;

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

QString formerAnswer(const QString &text)
{
    // Whoever is asked to go on must know where it stopped.
    return text.contains(RivuderoToolLoop::cutOffNote) && Text::isLongerThan(text, 2 * longestAnswer)
        ? u"…"_s + Text::last(text, 2 * longestAnswer)
        : Text::clipped(text, longestAnswer, longestAnswer - 3);
}

} // namespace

QStringList ChatHistoryPolicy::imagePathsOf(const QList<OrchestratorChatMessage> &chat, const QString &question)
{
    const auto line = std::find_if(chat.crbegin(), chat.crend(), [&question](const OrchestratorChatMessage &line) {
        return line.role == Role::User && line.text.trimmed() == question.trimmed();
    });
    return line == chat.crend() ? QStringList() : line->imagePaths;
}

QList<BrainMessage> ChatHistoryPolicy::orchestratorChatHistoryForLLM(QList<OrchestratorChatMessage> chat,
                                                                     const QString &excludingUserText,
                                                                     const LoadImages &load)
{
    while (!chat.isEmpty() && belongsToRunningTurn(chat.constLast(), excludingUserText.trimmed()))
        chat.removeLast();

    QList<BrainMessage> history;
    std::pair<qsizetype, QStringList> lastPictures;
    for (const OrchestratorChatMessage &line : chat.last(std::min(chat.size(), mostLines))) {
        const bool isUser = line.role == Role::User;
        const QString said = line.text.trimmed();
        if (line.role == Role::System || line.isFailure || isBlank(said))
            continue;
        history << BrainMessage{isUser ? BrainMessage::Role::User : BrainMessage::Role::Assistant,
                                ChatTurnOrigins::fencedHistoryLine(isUser ? said : formerAnswer(said), line.origin)};
        if (isUser && !line.imagePaths.isEmpty())
            lastPictures = {history.size() - 1, line.imagePaths};
    }
    if (!lastPictures.second.isEmpty())
        history[lastPictures.first].images = load(lastPictures.second);
    return history;
}

QList<BrainMessage> ChatHistoryPolicy::priorMessagesForTurn(QList<BrainMessage> history,
                                                            const std::optional<VoiceThreadPolicy::Handoff> &handoff)
{
    if (handoff && !handoff->note.isEmpty()) {
        history.prepend(BrainMessage{BrainMessage::Role::Assistant, u"Understood."_s});
        history.prepend(BrainMessage{.text = VoiceThreadPolicy::handoffSystemBlock(*handoff)});
    }
    return history;
}
