#pragma once

#include "App/Delegation/Handoff/Handoffs.h"
#include "Platform/Facilities/Windows.h"
#include "Sessions/Orders/DeliveryIdempotencyPolicy.h"
#include "Sessions/Orders/PreparedOrder.h"
#include "Sessions/Orders/SessionContinuation.h"

#include <QSet>

/// One order on its way to an agent. It arrives once or not at all, and the answer says which.
class Handoff
{
public:
    /// After `stop` nothing is opened, typed or shown. After `quit`, neither `app` nor `handoffs` is touched.
    Handoff(AppState &app, Handoffs &handoffs, std::stop_token stop, std::stop_token quit,
            std::optional<QString> question = {});

    /// Finds whom the order means and composes it, or tells why nobody would get it.
    [[nodiscard]] QCoro::Task<Result<PreparedOrder, OrderResult>> prepare(QString query, QString message, QString mode,
                                                                          Force force);
    /// What stands in the way of that order by now: else the user would say yes, and only then hear of it.
    [[nodiscard]] QCoro::Task<std::optional<OrderResult>> obstacleTo();
    [[nodiscard]] QCoro::Task<OrderResult> send(PreparedOrder order);
    /// To this agent, if it still runs. The text may be a stranger's: it is sent as it stands, and has no say in who gets it.
    [[nodiscard]] QCoro::Task<OrderResult> paste(QString text, std::optional<AgentSession> agent);

private:
    using Track = SessionTrackRegistry::Track;
    using Delivery = SessionVoiceControl::Delivery;
    using Status = MacActionResult::Status;

    QCoro::Task<> beginContinueSession(QString query, QString message, QString mode, Force force);
    QList<AgentSession> reachableSessions() const;
    QCoro::Task<OrderResult> continueInHerdr();
    QCoro::Task<OrderResult> stopAgent(AgentSession agent);
    QCoro::Task<OrderResult> finishContinueHandoff();
    QCoro::Task<OrderResult> finishLivePasteContinue(Track track);
    QCoro::Task<OrderResult> continueViaSidecar(Track track);
    /// The answer to an order that is under way or has just gone out.
    std::optional<OrderResult> repeated(const QStringList &keys) const;
    /// Takes all keys, or answers why the order is a repeat.
    std::optional<OrderResult> claim(const QStringList &keys, const QStringList &alsoRefusedBy = {});
    void settle(const QStringList &keys, bool submitted);
    Track registerTrack(const QString &task, const QString &detail);

    // In a fresh command line
    QCoro::Task<OrderResult> continueInFreshCLI();
    /// To one that has started without it.
    QCoro::Task<OrderResult> orderStartedCLI(QStringList keys);
    /// Whether the agent that was started with it has taken it up.
    QCoro::Task<OrderResult> followFreshOrder(AgentSession agent, QStringList keys, QDateTime opened);
    QCoro::Task<> openFreshContinueCLI(QString order);
    QCoro::Task<> adoptFreshContinueSession();
    OrderResult openFolderOnlyContinueLine();

    // The answers
    OrderResult continueDuplicateSuppressedLine(const QString &key,
                                                DeliveryIdempotencyPolicy::SuppressReason reason) const;
    std::optional<OrderResult> blockedContinueWithoutAccessibility(const Track &track) const;
    OrderResult finishContinuePasteOutcome(const Track &track, const Delivery &delivery) const;
    /// Nobody got the order: the brain calls again with one of the choices.
    OrderResult continueMultiMatchLine() const;
    OrderResult scanHangsLine() const;
    OrderResult continuePasteFailedLine(const Track &track, const Delivery &delivery) const;
    OrderResult continueLaunchFailedLine(const Track &track, const QString &note) const;
    /// For an order that must not be sent again unasked.
    OrderResult continueUnconfirmedLine(const Track &track, const QString &note, const QString &problem) const;
    /// Nor need it be sent again: it is there, and the agent may have begun.
    OrderResult continueUnseenLine(const Track &track, const QString &news) const;
    OrderResult continuePasteSuccessLine(const Track &track, const Delivery &delivery) const;
    void showAsFailed(const Track &track, const QString &result) const;
    void showAsSent(const Track &track, const QString &result, const Handoffs::IsTarget &isTarget) const;
    /// Logs the result and returns it.
    MacActionResult report(Status status, const QString &detail, MacActionResult::Evidence evidence = {},
                           const std::optional<QString> &recovery = {}, std::optional<bool> axTrusted = {}) const;
    QString targetLabel(QStringView fallback) const;
    QCoro::Task<> noteFrontmost();
    /// Lets go of what the order had taken.
    OrderResult stopped();

    AppState &m_app;
    Handoffs &m_handoffs;
    const std::stop_token m_stop, m_quit;
    const std::optional<QString> m_question; ///< the user's, which led to the order
    SessionTrackRegistry &m_tracks;
    const QString m_home;
    ContinueSessionWork m_work;
    QString m_text, m_mark; ///< see `PreparedOrder`
    QSet<int> m_formerPids; ///< of the agents that ran before a fresh one was started
    QString m_frontmost = QStringLiteral("?");
    QStringList m_claimed; ///< and not settled yet
    QString m_trackId;
    bool m_mayHaveArrived = false;
    bool m_isListFresh = false; ///< else the scan hangs, and it is an earlier one
};
