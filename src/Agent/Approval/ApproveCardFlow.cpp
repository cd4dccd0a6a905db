#include "Agent/Approval/ApproveCardFlow.h"

using Kind = IslandConfirm::Kind;

std::optional<IslandConfirm> ApproveCardFlow::card() const
{
    if (m_waiting.isEmpty())
        return std::nullopt;
    IslandConfirm card = m_waiting.constFirst().card;
    card.waitingBehind = int(m_waiting.size()) - 1;
    card.takesYes = takesYes();
    return card;
}

void ApproveCardFlow::present(const IslandConfirm &card, std::chrono::seconds lifetime)
{
    const auto known = std::ranges::find(m_waiting, card.id, [](const Waiting &waiting) { return waiting.card.id; });
    if (known != m_waiting.end()) {
        const IslandConfirm former = known->card;
        if (m_seen == card.id && (known->card.question != card.question || known->card.detail != card.detail))
            m_seen.reset(); // a yes that the user is just giving is for the old words
        known->card = card;
        known->card.expiresAt = former.expiresAt;
        known->card.isPassedOver = former.isPassedOver;
        return look();
    }
    insert({card, lifetime});
    look();
}

/// The user waits for the call that he has just asked for, less for an older one, and hardly for a mail.
void ApproveCardFlow::insert(const Waiting &waiting)
{
    const auto canWait = [](const Waiting &other) { return other.card.isPassedOver || other.card.kind == Kind::Mail; };
    m_waiting.insert(canWait(waiting) ? m_waiting.end() : std::ranges::find_if(m_waiting, canWait), waiting);
}

void ApproveCardFlow::passOver(const std::optional<QDateTime> &saidAt)
{
    if (m_waiting.isEmpty())
        return;
    for (Waiting waiting : std::exchange(m_waiting, {})) {
        if (!saidAt || waiting.card.createdAt < *saidAt)
            waiting.card.isPassedOver = true;
        insert(waiting);
    }
    look();
}

void ApproveCardFlow::renew(const QString &id)
{
    const auto known = std::ranges::find(m_waiting, id, [](const Waiting &waiting) { return waiting.card.id; });
    if (known == m_waiting.end() || !known->card.isPassedOver)
        return;
    Waiting waiting = *known;
    m_waiting.erase(known);
    waiting.card.isPassedOver = false;
    waiting.card.createdAt = m_clock.now();
    waiting.card.expiresAt = {};
    if (m_seen == id)
        m_seen.reset();
    insert(waiting);
    look();
}

void ApproveCardFlow::look()
{
    for (qsizetype behind = 1; behind < m_waiting.size(); ++behind)
        m_waiting[behind].card.expiresAt = {}; // its time begins anew with its next turn
    if (m_waiting.isEmpty() || !isInView(m_waiting.constFirst().card)) {
        m_seen.reset();
    } else if (IslandConfirm &card = m_waiting.first().card; m_seen != card.id) {
        m_seen = card.id;
        m_seenSince = m_clock.elapsed();
        if (!card.expiresAt.isValid())
            card.expiresAt = m_clock.now().addDuration(m_waiting.constFirst().lifetime);
    }
    watch();
    onChange();
}

std::optional<IslandConfirm> ApproveCardFlow::remove(const QString &id)
{
    const auto waiting = std::ranges::find(m_waiting, id, [](const Waiting &waiting) { return waiting.card.id; });
    if (waiting == m_waiting.end())
        return std::nullopt;
    const IslandConfirm card = waiting->card;
    m_waiting.erase(waiting);
    look();
    return card;
}

std::optional<ApproveCardFlow::Decision> ApproveCardFlow::decide(bool accept, const QString &id, AnswerBy by)
{
    using enum ApproveCardOutcome;
    if (m_waiting.isEmpty() || m_waiting.constFirst().card.id != id)
        return std::nullopt;
    const IslandConfirm card = m_waiting.constFirst().card;
    const bool isLate = hasExpired();
    if (accept && !isLate && !takesYes())
        return std::nullopt;
    if (accept && !isLate && card.needsTap && by == AnswerBy::Words)
        return Decision{Blocked, card};
    remove(id);
    return Decision{isLate ? Expired : accept ? Granted : Cancelled, card};
}

bool ApproveCardFlow::takesYes() const
{
    return m_seen && m_clock.elapsed() - m_seenSince >= readingTime;
}

bool ApproveCardFlow::hasExpired() const
{
    const QDateTime &end = m_waiting.constFirst().card.expiresAt;
    return end.isValid() && m_clock.now() >= end;
}

void ApproveCardFlow::watch()
{
    if (m_waiting.isEmpty() || !m_waiting.constFirst().card.expiresAt.isValid())
        return m_watchTask.cancel();
    m_watchTask.start(m_clock, std::chrono::milliseconds(250), [this] {
        if (!hasExpired())
            return look();
        const IslandConfirm expired = m_waiting.constFirst().card;
        remove(expired.id);
        onExpired(expired);
    });
}
