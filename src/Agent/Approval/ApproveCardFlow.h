#pragma once

#include "Agent/Approval/IslandConfirm.h"
#include "Platform/DelayedWork.h"

#include <optional>

enum class ApproveCardOutcome { Expired, Cancelled, Blocked, Granted };
enum class MayApprove { No, Yes };

/// All questions that wait for a yes or no. The first is on its card until it is answered or runs out.
class ApproveCardFlow
{
public:
    struct Decision
    {
        ApproveCardOutcome outcome;
        IslandConfirm card;
    };

    /// A yes that was begun earlier was meant for whatever stood there before.
    static constexpr std::chrono::milliseconds readingTime{500};

    explicit ApproveCardFlow(Clock &clock) : m_clock(clock) {}

    /// Also four times a second while time runs, for the countdown.
    std::function<void()> onChange = [] {};
    std::function<void(const IslandConfirm &)> onExpired = [](const IslandConfirm &) {};
    std::function<bool(const IslandConfirm &)> isInView = [](const IslandConfirm &) { return true; };

    std::optional<IslandConfirm> card() const;

    /// Its time begins when it is first seen. One that waits already gets the new words, and keeps its place.
    void present(const IslandConfirm &card, std::chrono::seconds lifetime);
    /// For when the card may have come into view, or have left it.
    void look();
    /// Without an answer.
    void remove(const QString &id);
    QList<IslandConfirm> removeAll(const std::function<bool(const IslandConfirm &)> &isMeant);

    /// None if no card of that id is shown, or if it is too early for a yes. A yes that may not approve is blocked, and
    /// the card stays.
    std::optional<Decision> decide(bool accept, const QString &id, MayApprove mayApprove = MayApprove::Yes);

private:
    struct Waiting
    {
        IslandConfirm card;
        std::chrono::seconds lifetime;
    };

    bool takesYes() const;
    bool hasExpired() const;
    void watch();

    Clock &m_clock;
    QList<Waiting> m_waiting;
    std::optional<QString> m_seen; ///< the id of the card in view
    Clock::Duration m_seenSince{};
    DelayedWork m_watchTask;
};
