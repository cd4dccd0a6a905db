#pragma once

#include "Platform/DelayedWork.h"

#include <optional>

enum class ApproveCardOutcome { Expired, Cancelled, Blocked, Granted };
enum class MayApprove { No, Yes };

/// One question on screen until it is answered or runs out. A `Payload` has an `id` and an `expiresAt`.
template<typename Payload>
class ApproveCardFlow
{
public:
    struct Decision
    {
        ApproveCardOutcome outcome;
        Payload card;
    };

    explicit ApproveCardFlow(Clock &clock) : m_clock(clock) {}

    /// Also four times a second while a card is shown, for its countdown.
    std::function<void()> onChange = [] {};
    std::function<void(const Payload &)> onExpired = [](const Payload &) {};

    const std::optional<Payload> &card() const { return m_card; }

    /// One that was shown is dropped without a word.
    void present(Payload payload)
    {
        m_card = std::move(payload);
        watch();
        onChange();
    }

    void clear()
    {
        m_card.reset();
        m_watchTask.cancel();
        onChange();
    }

    /// None if no card of that id is shown. A yes that may not approve is blocked, and the card stays.
    std::optional<Decision> decide(bool accept, const QString &id, MayApprove mayApprove = MayApprove::Yes)
    {
        using enum ApproveCardOutcome;
        if (!m_card || m_card->id != id)
            return std::nullopt;
        const ApproveCardOutcome answer = !accept ? Cancelled : mayApprove == MayApprove::Yes ? Granted : Blocked;
        Decision decision{hasExpired() ? Expired : answer, *m_card};
        if (decision.outcome == Blocked)
            onChange();
        else
            clear();
        return decision;
    }

private:
    bool hasExpired() const { return m_clock.now() >= m_card->expiresAt; }

    void watch()
    {
        m_watchTask.start(m_clock, std::chrono::milliseconds(250), [this] {
            if (hasExpired()) {
                const Payload expired = *m_card;
                clear();
                onExpired(expired);
            } else {
                watch();
                onChange();
            }
        });
    }

    Clock &m_clock;
    std::optional<Payload> m_card;
    DelayedWork m_watchTask;
};
