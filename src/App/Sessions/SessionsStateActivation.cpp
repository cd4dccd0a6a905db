/*
 * Hands card activation to its helper and finds the card of an agent that has just been started.
 * The search forces a scan, filters the visible cards by kind, folder and process, and pauses
 * before the next try.
 */
#include "App/Sessions/SessionsState.h"

#include "App/Sessions/SessionActivation.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/SessionOrder.h"

using namespace std::chrono_literals;

void SessionsState::activateSessionCard(const AgentSession &session)
{
    m_activation->activateSessionCard(session);
}

QCoro::Task<std::optional<AgentSession>> SessionsState::waitForAgentSession(LiveAgentKind kind, QString cwd,
                                                                            std::chrono::milliseconds limit,
                                                                            QSet<int> formerPids)
{
    const std::stop_token life = m_life.token();
    Clock &clock = *Platform::current().clock;
    const QString home = Platform::current().folders.home;
    const QString wanted = Paths::standardized(cwd, home);
    // The time is checked before each scan, so a limit of 0 gives nothing without a scan. With
    // 1000 ms and scans of 200 ms, scans start at 0 and 550 ms.
    for (const Clock::Duration deadline = clock.elapsed() + limit;
         !life.stop_requested() && clock.elapsed() < deadline;) {
        co_await refreshSessionsAndWait(Force::Yes);
        if (life.stop_requested())
            break;
        QList<AgentSession> cards = visibleAgentSessions();
        cards.removeIf([&](const AgentSession &card) {
            // A card without a process id can't be told from one that was there before.
            return card.isSubagent() || card.isPersonaCard() || !card.cliPid || formerPids.contains(*card.cliPid)
                || LiveAgentKinds::fromSource(card.source) != kind || Paths::standardized(card.cwd, home) != wanted;
        });
        if (!cards.isEmpty())
            co_return SessionOrder::newest(cards);
        co_await clock.sleep(350ms);
    }
    co_return std::nullopt;
}
