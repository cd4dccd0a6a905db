/*
 * Builds messages for a request to the brain: the opening of a conversation, and the result of a
 * tool, tied to its call by the call's ID.
 */
#include "Agent/Loop/BrainMessages.h"

#include "Platform/DateText.h"
#include "Platform/Platform.h"

using Role = BrainMessage::Role;

QList<BrainMessage> BrainMessages::opening(const QString &prompt, const QList<BrainMessage> &prior,
                                           BrainMessage question)
{
    QList<BrainMessage> messages{{Role::System, prompt}};
    // Some services refuse a conversation that begins with an answer.
    const auto first = std::ranges::find(prior, Role::User, &BrainMessage::role);
    // If prior holds no message from the user, first is its end and nothing of it is taken.
    messages += prior.sliced(first - prior.begin());
    question.text.prepend(DateText::present(Platform::current().clock->now()) + QStringLiteral("\n\n"));
    return messages << question;
}

BrainMessage BrainMessages::toolResult(const QString &callID, const QString &content)
{
    return {.role = Role::Tool, .text = content, .callID = callID};
}
