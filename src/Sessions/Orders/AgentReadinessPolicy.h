#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

#include <chrono>

/// Whether an agent shows its prompt. At a dialog, the Return after an order would approve a command, pick an answer
/// or trust a folder.
namespace AgentReadinessPolicy {

/// By then an agent has drawn its prompt or its first dialog. Some agents drop what they get before.
inline constexpr std::chrono::seconds startUpTime{8};

inline const QString atDialog =
    QStringLiteral("it is waiting for an approval or an answer, which you give in its window");

inline const QString justStarted = QStringLiteral("it has only just started; try again in a few seconds");

struct Sighting
{
    AgentSession card; ///< read just now
    QDateTime startedAt; ///< when the agent's process began
    bool mayShowOpeningDialog = false;
    QString tabTitle; ///< empty if it is not known
};

/// Whether the agent shows a dialog, however long ago it asked: that stays until it is answered.
bool showsDialog(const AgentSession &card);
/// What that dialog asks.
std::optional<QString> openQuestion(const AgentSession &card);

/// Whether it has had a prompt since it was started, and so no longer shows what it asked then.
bool hasWorked(const Sighting &sighting);

/// What keeps most agents from getting an order: the end of a sentence about it, or none.
std::optional<QString> usualObstacle(const Sighting &sighting, const QDateTime &now);

/// What the agent reads is a request, and never one of its commands ("/clear") or a line for its shell ("!rm").
QString asPlainRequest(const QString &order);
/// The mark ends it, see `OrderReceipt`: behind "@file" or a backslash, Return would not send it.
QString asPlainRequest(const QString &order, const QString &mark);

} // namespace AgentReadinessPolicy
