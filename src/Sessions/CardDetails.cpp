/*
 * Works out small facts about a session card from its fields, and gives messages ids that show
 * whether they last.
 */
#include "Sessions/CardDetails.h"

#include "Platform/Storage/Paths.h"

#include <ranges>

using namespace Qt::StringLiterals;

QString CardDetails::subfolder(const AgentSession &card)
{
    const QString &project = card.projectFolder;
    const bool isBelow = !project.isEmpty() && card.cwd != project && Paths::isWithin(card.cwd, project);
    // With project "/w/shop" and folder "/w/shop/packages/api", eight characters go, the slash
    // included, leaving "packages/api".
    return isBelow ? card.cwd.sliced(project.size() + 1) : QString();
}

QString CardDetails::lastPrompt(const AgentSession &card)
{
    const auto newestFirst = card.recentMessages | std::views::reverse;
    const auto message = std::ranges::find(newestFirst, true, &SessionChatMessage::isUser);
    return message == newestFirst.end() ? QString() : message->text;
}

bool CardDetails::isMereNote(const AgentSession &card)
{
    return card.isPersonaCard() && (card.id.startsWith("vessa:hand:"_L1) || !card.isBusy());
}

QUuid CardDetails::lastingId(const QString &mark)
{
    // The id is a hash of the mark. Lines without a mark get a random id, or they would all share
    // one.
    return mark.isEmpty() ? QUuid::createUuid() : QUuid::createUuidV5(QUuid(), mark);
}

bool CardDetails::hasLastingId(const SessionChatMessage &message)
{
    return message.id.version() == QUuid::Sha1;
}
