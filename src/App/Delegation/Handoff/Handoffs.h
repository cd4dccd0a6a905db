#pragma once

#include "Platform/Force.h"
#include "Platform/StopScope.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"

#include <QCoroTask>

class AppState;

/// Starts hand-offs, and keeps the cards that show how they go.
class Handoffs
{
public:
    enum class Phase { Running, Error, Done };

    explicit Handoffs(AppState &app) : m_app(app) {}

    [[nodiscard]] QCoro::Task<QString> continueSession(QString query, QString message, QString mode, Force force);

    QCoro::Task<> upsertHandoffCards(SessionTrackRegistry::Track track, std::optional<AgentSession> target, Phase phase,
                                     QString detail);
    QCoro::Task<> scheduleHandoffProgressWatch(QString trackId, AgentSession target);

private:
    AppState &m_app;
    StopScope m_life;
};
