#pragma once

#include "Platform/DelayedWork.h"

#include <QCoroTask>

#include <array>

/// The one timer behind all recurring refreshes: a tick is a second, and each kind of work has its own ticks.
class PerfHeartbeat : public QObject
{
public:
    /// None of these may block.
    class Work
    {
    public:
        struct Scan
        {
            Clock::Duration duration{};
            int resultCount = 0;
        };

        virtual ~Work() = default;
        /// Nobody sees any figures, and no agent is at work.
        virtual bool isQuiet() const = 0;
        virtual void refreshLiveAgentStatuses() = 0;
        virtual void sampleResources() = 0;
        virtual QCoro::Task<> refreshHealth() = 0;
        virtual QCoro::Task<> refreshLocalStack() = 0;
        virtual void refreshSessions() = 0;
        virtual Scan lastScan() const = 0;
        virtual void refreshHotBrief() = 0;
        virtual void refreshQuotas() = 0;
        virtual void refreshHealthStrip() = 0;
    };

    PerfHeartbeat(Clock &clock, Work &work) : m_clock(clock), m_work(work) {}

    /// Nothing if it runs. After a stop it goes on with the next tick.
    void start();
    void stop() { m_timer.cancel(); }

private:
    struct Phase
    {
        quint64 every, first;
        void (*run)(PerfHeartbeat &);
        /// Wakes nobody by itself while all is quiet, and runs with the next other work.
        bool isForViewers = false;

        bool isDueAt(quint64 tick) const { return tick % every == first; }
    };
    static const std::array<Phase, 8> phases;

    struct SlowPhase
    {
        QStringView name;
        QCoro::Task<> (Work::*run)();
        bool isInFlight = false;
    };

    void scheduleTick();
    void tick(quint64 number);
    void fire(SlowPhase &phase);
    void fireDiscovery();

    Clock &m_clock;
    Work &m_work;
    DelayedWork m_timer;
    quint64 m_beat = 0;
    quint64 m_done = 0; ///< the ticks before this one have had their work
    SlowPhase m_health{u"health", &Work::refreshHealth};
    SlowPhase m_stack{u"stack", &Work::refreshLocalStack};
    DelayedWork m_discoveryLockout;
};
