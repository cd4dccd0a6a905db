#pragma once

#include "Platform/Result.h"
#include "Platform/StopScope.h"
#include "Sessions/Orders/OrderResult.h"
#include "Sessions/Orders/PreparedOrder.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"

#include <QCoroTask>

#include <functional>

class AppState;

/// Starts hand-offs, and keeps the cards that show how they go.
class Handoffs : public QObject
{
public:
    enum class Phase { Running, Error, Done };
    using IsTarget = std::function<bool(const AgentSession &)>;

    explicit Handoffs(AppState &app) : m_app(app) {}

    /// See `DelegationState`.
    [[nodiscard]] QCoro::Task<Result<PreparedOrder, OrderResult>> prepare(QString query, QString message, QString mode,
                                                                          std::optional<QString> question);
    /// `stop` is that of the turn which sends the order.
    [[nodiscard]] QCoro::Task<OrderResult> send(PreparedOrder order, std::stop_token stop);
    [[nodiscard]] QCoro::Task<OrderResult> paste(QString text, std::optional<AgentSession> agent);

    /// Shows how an order goes to an agent that has no card of its own yet.
    void upsertHandoffCards(const SessionTrackRegistry::Track &track, const std::optional<AgentSession> &target,
                            Phase phase, const QString &detail);
    void showAsSent(const SessionTrackRegistry::Track &track, const std::optional<AgentSession> &target,
                    const QString &result, const IsTarget &isTarget);
    /// An order may still arrive when a dialog has been answered, or a slow agent has started.
    void awaitLateReceipt(const SessionTrackRegistry::Track &track, const AgentSession &agent, const QString &mark,
                          int looks = 60);
    /// Follows the agent that got the order until it rests.
    void scheduleHandoffProgressWatch(const QString &trackId, const IsTarget &isTarget, size_t check = 0);

private:
    void removeHandoffCards(const SessionTrackRegistry::Track &track);
    void showLateReceipt(const SessionTrackRegistry::Track &track, const AgentSession &agent);
    void checkProgress(const QString &trackId, const IsTarget &isTarget, size_t check);

    AppState &m_app;
    StopScope m_life;
};

CASES(Handoffs::Phase, {Running, u"running"}, {Error, u"error"}, {Done, u"done"})
