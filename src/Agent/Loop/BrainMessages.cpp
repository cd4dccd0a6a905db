#include "Agent/Loop/BrainMessages.h"

using Role = BrainMessage::Role;

QList<BrainMessage> BrainMessages::opening(const QString &prompt, const QList<BrainMessage> &prior, qsizetype kept,
                                           const BrainMessage &question)
{
    return QList<BrainMessage>{{Role::System, prompt}} + prior.last(std::min(kept, prior.size())) + QList{question};
}

BrainMessage BrainMessages::toolResult(const QString &callID, const QString &content)
{
    return {.role = Role::Tool, .text = content, .callID = callID};
}
