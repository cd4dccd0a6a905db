#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "Voice/Brains/BrainMessage.h"
#include "Voice/Talk/VoiceThreadPolicy.h"

#include <functional>

/// What a brain is told of the chat so far, the oldest message first.
namespace ChatHistoryPolicy {

/// What a brain is told where it gave no answer.
inline constexpr QStringView failureNote = u"the service failed before this was answered";

using LoadImages = std::function<QList<BrainImage>(const QStringList &paths)>;

/// How much of a long chat is still told. It moves seldom and far: services re-read all that stands behind a change.
struct Cut
{
    QUuid first; ///< line; those before it are left out
    QUuid whole; ///< line; those before it are told in brief

    bool operator==(const Cut &) const = default;
};

struct Chat
{
    QList<VoiceThreadPolicy::Turn> earlier = {}; ///< said before the program was started again
    QList<OrchestratorChatMessage> lines;
    Cut cut = {};
    int window = 0; ///< of the brain, in tokens; 0 if unknown
};

struct History
{
    QList<BrainMessage> messages;
    Cut cut; ///< for the next question
};

/// Without the running turn's own lines. What did not come from this machine is quoted and fenced. Of the pictures,
/// only the last ones go along: "it" may be on them.
History orchestratorChatHistoryForLLM(Chat chat, const QString &excludingUserText, const LoadImages &load);

/// The pictures that the user has sent with that question.
QStringList imagePathsOf(const QList<OrchestratorChatMessage> &chat, const QString &question);

/// The history, and then what the closed talk thread has left.
QList<BrainMessage> priorMessagesForTurn(QList<BrainMessage> history,
                                         const std::optional<VoiceThreadPolicy::Handoff> &handoff);

} // namespace ChatHistoryPolicy
