#pragma once

#include "Agent/Approval/IslandConfirm.h"
#include "Platform/DelayedWork.h"

#include <optional>

enum class ApproveCardOutcome {
    Expired,
    Cancelled,
    Withdrawn, ///< whoever asked needs no answer any more
    Blocked, ///< a yes in words where only a tap counts: the card waits on
    Granted
};
enum class AnswerBy { Words, Tap };

/// All questions that wait for a yes or no. The first is on its card until it is answered, runs out or is passed over for
/// a newer one.
class ApproveCardFlow
{
public:
    struct Decision
    {
        ApproveCardOutcome outcome;
        IslandConfirm card;
    };

    /// A new card takes no yes for so long: the user may have meant whatever stood there before.
    static constexpr std::chrono::milliseconds readingTime{500};

    explicit ApproveCardFlow(Clock &clock) : m_clock(clock) {}

    /// Also four times a second while time runs, for the countdown.
    std::function<void()> onChange = [] {};
    std::function<void(const IslandConfirm &)> onExpired = [](const IslandConfirm &) {};
    std::function<bool(const IslandConfirm &)> isInView = [](const IslandConfirm &) { return true; };

    std::optional<IslandConfirm> card() const;

    /// A card's time begins when it is first seen. One that waits already gets the new words, and keeps its place.
    void present(const IslandConfirm &card, std::chrono::seconds lifetime);
    /// For when the card may have come into view, or have left it.
    void look();
    /// A yes in words is no longer for the waiting cards. With `saidAt`, that holds only for those that were there by then.
    void passOver(const std::optional<QDateTime> &saidAt = {});
    /// What a card asks was asked for again. If it was passed over, it now counts as new.
    void renew(const QString &id);
    /// Takes a card away without an answer, and returns it.
    std::optional<IslandConfirm> remove(const QString &id);

    /// None if no card of that id is shown, or if it is too early for a yes.
    std::optional<Decision> decide(bool accept, const QString &id, AnswerBy by = AnswerBy::Tap);

private:
    struct Waiting
    {
        IslandConfirm card;
        std::chrono::seconds lifetime;
    };

    void insert(const Waiting &waiting);
    bool takesYes() const;
    bool hasExpired() const;
    void watch();

    Clock &m_clock;
    QList<Waiting> m_waiting;
    std::optional<QString> m_seen; ///< the id of the card in view
    Clock::Duration m_seenSince{};
    DelayedWork m_watchTask;
};
