#pragma once

#include "Desktop/MacActionResult.h"
#include "Sessions/AgentSession.h"

#include <QCoroTask>
#include <QJsonObject>

class QProcessEnvironment;

/// The agents in the panes of the terminal multiplexer Herdr.
namespace HerdrHost {

inline constexpr QLatin1StringView hostCardId("app:herdr");

struct Record
{
    QString paneId;
    std::optional<QString> agent;
    std::optional<QString> displayAgent;
    std::optional<QString> title;
    QString statusRaw;
    std::optional<QString> cwd;
    std::optional<QString> foregroundCwd;

    QString workingCwd() const { return foregroundCwd.value_or(cwd.value_or(QString())); }
};

/// Waits for Herdr's tool, but starts none unless its server has a socket. Empty after any failure.
QList<AgentSession> scan(const QProcessEnvironment &environment, const QString &home, const QDateTime &now);
QList<Record> records(const QJsonObject &reply);
/// Reads the branch of each folder.
QList<AgentSession> sessionCards(const QList<Record> &records, const QString &home, const QDateTime &now);
/// Without the cards of processes that a pane's card already stands for.
QList<AgentSession> suppressDuplicateCLICards(QList<AgentSession> cards, const QString &home);

std::optional<QString> focusTarget(const AgentSession &card);
QList<AgentSession> childrenOfHost(QList<AgentSession> cards);
[[nodiscard]] QCoro::Task<MacActionResult> focus(AgentSession card);
[[nodiscard]] QCoro::Task<MacActionResult> focusHost(QList<AgentSession> children);

/// The card to go on with, if the request is meant for Herdr.
std::optional<AgentSession> resolvedContinueTarget(const std::optional<AgentSession> &current,
                                                   const QList<AgentSession> &sessions, const QString &haystack);

/// Brings the card's pane to the front, and tells that as the outcome of an order to go on with it.
[[nodiscard]] QCoro::Task<MacActionResult> continueFocus(AgentSession card, QList<AgentSession> siblings);

} // namespace HerdrHost
