#pragma once

#include "App/Delegation/Handoff/Handoffs.h"
#include "Desktop/MacActionResult.h"
#include "Platform/Facilities/Windows.h"
#include "Sessions/Orders/ContinueSessionWork.h"
#include "Sessions/Orders/DeliveryIdempotencyPolicy.h"

#include <QSet>

/// One order on its way to an agent. It arrives once or not at all, and the answer says which.
class Handoff
{
public:
    /// After `stop`, neither `app` nor `handoffs` is touched.
    Handoff(AppState &app, Handoffs &handoffs, std::stop_token stop);

    [[nodiscard]] QCoro::Task<QString> run(QString query, QString message, QString mode, Force force);
    /// To the running agent that is next to be continued. The text may be a stranger's: it is sent as it stands, and has
    /// no say in who gets it.
    [[nodiscard]] QCoro::Task<QString> paste(QString text);

private:
    using Track = SessionTrackRegistry::Track;
    using Status = MacActionResult::Status;

    /// What the user typed into before the order.
    struct KeysHolder
    {
        WindowId window = 0;
        bool isOurs = false;
    };

    QCoro::Task<> beginContinueSession(QString query, QString message, QString mode, Force force);
    QString spokenWords() const;
    QCoro::Task<QString> continueInHerdr(AgentSession pane);
    void applyExecuteHandoffReuse();
    QCoro::Task<QString> finishContinueHandoff();
    QCoro::Task<QString> finishLivePasteContinue(Track track, QString composed);
    void returnKeys(KeysHolder former, WindowId agents) const;
    QCoro::Task<QString> continueViaSidecar(Track track, QString composed);
    /// Takes all keys, or answers why the order is a repeat.
    std::optional<QString> claim(const QStringList &keys, const QStringList &alsoRefusedBy = {});
    void settle(const QStringList &keys, bool submitted) const;
    Track registerTrack(const QString &task, const QString &detail) const;

    // In a fresh command line
    QCoro::Task<QString> continueInFreshCLI();
    QCoro::Task<> openFreshContinueCLI(QString order);
    QCoro::Task<> adoptFreshContinueSession();
    QString openFolderOnlyContinueLine();

    // The answers
    QString continueDuplicateSuppressedLine(const QString &key, DeliveryIdempotencyPolicy::SuppressReason reason) const;
    std::optional<QString> blockedContinueWithoutAccessibility(const Track &track) const;
    QString finishContinuePasteOutcome(const Track &track, const QString &pasteResult) const;
    QString continueMultiMatchLine(const Track &track, const QString &pasteResult) const;
    QString continueAXDeniedLine(const Track &track, const QString &pasteResult) const;
    QString continuePasteFailedLine(const Track &track, const QString &pasteResult) const;
    QString continueLaunchFailedLine(const Track &track) const;
    QString continuePasteSuccessLine(const Track &track, const QString &pasteResult) const;
    void showAsFailed(const Track &track, const QString &result) const;
    void showAsSent(const Track &track, const QString &result, const Handoffs::IsTarget &isTarget) const;
    /// Logs the result and returns its tool line.
    QString report(Status status, const QString &detail, MacActionResult::Evidence evidence = {},
                   const std::optional<QString> &recovery = {}, std::optional<bool> axTrusted = {}) const;
    QString targetLabel(QStringView fallback) const;
    QCoro::Task<> noteFrontmost();
    static QString stoppedLine();

    AppState &m_app;
    Handoffs &m_handoffs;
    const std::stop_token m_stop;
    SessionTrackRegistry &m_tracks;
    const QString m_home;
    ContinueSessionWork m_work;
    QSet<int> m_formerPids; ///< of the agents that ran before a fresh one was started
    QString m_frontmost = QStringLiteral("?");
    bool m_mayHaveArrived = false;
};
