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
    [[nodiscard]] QCoro::Task<Result<PreparedOrder, OrderResult>> prepare(QString query, QString message, QString mode);
    /// What stands in the way of the prepared order by now: else the user would say yes, and only then hear of it.
    [[nodiscard]] QCoro::Task<std::optional<OrderResult>> obstacleTo();
    [[nodiscard]] QCoro::Task<OrderResult> send(PreparedOrder order);
    /// Sends the text to this agent, if that still runs. A stranger may have written the text: it goes out as it
    /// stands, and has no say in who gets it.
    [[nodiscard]] QCoro::Task<OrderResult> paste(QString text, std::optional<AgentSession> agent);

private:
    using Track = SessionTrackRegistry::Track;
    using Delivery = SessionVoiceControl::Delivery;
    using Status = MacActionResult::Status;

    QCoro::Task<> beginContinueSession(QString query, QString message, QString mode);
    QList<AgentSession> reachableSessions() const;
    /// The agent that this order would start, if an order before it or the user has started that while it waited for
    /// its yes.
    QCoro::Task<std::optional<AgentSession>> openedMeanwhile();
    QCoro::Task<OrderResult> continueInHerdr();
    QCoro::Task<OrderResult> stopAgent(AgentSession agent);
    QCoro::Task<OrderResult> showAgent(AgentSession agent);
    QCoro::Task<OrderResult> finishContinueHandoff();
    QCoro::Task<OrderResult> finishLivePasteContinue(Track track);
    QCoro::Task<OrderResult> continueViaSidecar(Track track);
    QDateTime lastSaid() const;
    /// The answer to an order that is under way, or that a brain repeats.
    std::optional<OrderResult> repeated(const QStringList &keys) const;
    /// Takes all keys, or answers why the order is a repeat.
    std::optional<OrderResult> claim(const QStringList &keys, const QStringList &alsoRefusedBy = {});
    void settle(const QStringList &keys, bool submitted);
    Track registerTrack(const QString &task, const QString &detail);

    // In a fresh command line
    QCoro::Task<OrderResult> continueInFreshCLI();
    /// Sends the order to an agent that was started without it.
    QCoro::Task<OrderResult> orderStartedCLI(QStringList keys);
    /// Watches whether an agent takes up the order that it was started with.
    QCoro::Task<OrderResult> followFreshOrder(AgentSession agent, QStringList keys, QDateTime opened);
    QCoro::Task<> openFreshContinueCLI(QString order);
    QCoro::Task<> adoptFreshContinueSession();
    OrderResult openFolderOnlyContinueLine();

    // The answers
    static OrderResult done(const MacActionResult &action, const QString &news);
    static OrderResult sent(const MacActionResult &action, const Track &track, const QString &channel,
                            const QString &result, const QString &remark = {});
    OrderResult continueDuplicateSuppressedLine(const QString &key,
                                                DeliveryIdempotencyPolicy::SuppressReason reason) const;
    std::optional<OrderResult> blockedContinueWithoutAccessibility(const Track &track) const;
    OrderResult finishContinuePasteOutcome(const Track &track, const Delivery &delivery) const;
    /// Nobody got the order: the brain calls again with one of the choices.
    OrderResult continueMultiMatchLine() const;
    OrderResult scanHangsLine() const;
    OrderResult continuePasteFailedLine(const Track &track, const Delivery &delivery) const;
    OrderResult continueLaunchFailedLine(const Track &track, const QString &note) const;
    /// For an order that may have arrived, and so must not be sent again unasked.
    OrderResult continueUnconfirmedLine(const Track &track, const QString &note, const QString &problem) const;
    /// For an order that the agent has, though nobody can see whether it has begun. It need not be sent again.
    OrderResult continueUnseenLine(const Track &track, const QString &news) const;
    OrderResult continuePasteSuccessLine(const Track &track, const Delivery &delivery) const;
    void showAsFailed(const Track &track, const QString &result) const;
    void showAsSent(const Track &track, const QString &result, const Handoffs::IsTarget &isTarget) const;
    /// Logs the result and returns it.
    MacActionResult report(Status status, const QString &detail, MacActionResult::Evidence evidence = {},
                           const std::optional<QString> &recovery = {}, std::optional<bool> axTrusted = {}) const;
    QString targetLabel(QStringView fallback) const;
    QCoro::Task<> noteFrontmost();
    /// The answer to a stopped order. Gives back the keys that the order had claimed.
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
    QStringList m_claimed; ///< keys of the guard that are not settled yet
    QString m_trackId;
    bool m_mayHaveArrived = false;
    bool m_isListFresh = false; ///< else the scan hangs, and the list is an earlier one
};
