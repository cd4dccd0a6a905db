#pragma once

#include "Automations/EmailAutomationStore.h"
#include "Automations/EmailHandoffRequest.h"
#include "Platform/DelayedWork.h"
#include "Platform/Facilities/Mail.h"
#include "Platform/StopScope.h"

#include <QSet>

/// Where the rules show what they have done.
class EmailAutomationHost
{
public:
    virtual void present(const EmailAutomationRun &run, const EmailAutomationRule &rule) = 0;
    /// All that was presented since the last call are one banner.
    virtual void showBanner() = 0;
    virtual void presentEmailHandoff(const EmailHandoffRequest &request) = 0;

protected:
    ~EmailAutomationHost() = default;
};

/// Looks into the inbox while e-mail automations are on, and fires the rules for new mail.
class EmailAutomationService : public QObject
{
    Q_OBJECT

public:
    static EmailAutomationService &shared();

    EmailAutomationHost *host = nullptr;

    // As of the last reload.
    const QList<EmailAutomationRule> &rules() const { return m_rules; }
    const QList<EmailAutomationRun> &recentRuns() const { return m_recentRuns; }
    Q_SIGNAL void reloaded();
    QCoro::Task<> reloadFromDisk();

    // These reload. `upsert` says whether the rule was stored.
    [[nodiscard]] QCoro::Task<bool> upsert(EmailAutomationRule rule);
    void deleteRule(const QString &id);
    void toggleRule(const QString &id);

    /// The first pass is at once. Stops if automations are off.
    void startPolling();
    /// A pass that is under way goes on.
    void stopPolling() { m_timer.cancel(); }
    void setEnabled(bool isEnabled);
    /// One pass. Answers with a note on what it did.
    QCoro::Task<QString> poll(QString reason);
    /// For mail that is dealt with. Mail that still waits for the user's answer isn't: the next start asks again.
    QCoro::Task<> markSeen(QStringList ids);

private:
    QCoro::Task<bool> changeStore(std::function<bool(const EmailAutomationStore &)> change);
    void tick(const QString &reason);
    QCoro::Task<QString> pass(QString reason);
    QCoro::Task<QString> considerInbox(QList<EmailAutomationRule> rules, QStringList seen, QString reason);
    /// The next start asks again about a mail that waits. Its run is in the list already.
    enum class Firing { First, Again };
    QCoro::Task<> fire(EmailAutomationRule rule, EmailMessageSnapshot message, Firing firing);

    QList<EmailAutomationRule> m_rules;
    QList<EmailAutomationRun> m_recentRuns;
    DelayedWork m_timer;
    bool m_isPollInFlight = false;
    bool m_isSeeded = false;
    QDateTime m_oldUntil; ///< mail up to this time lay behind the first look, and shows when newer mail is deleted
    bool m_hasMore = false; ///< the last pass ended within a heap of new mail
    bool m_isBehind = false; ///< a rule fires for more mails than one pass takes
    QSet<QString> m_unsavedSeen; ///< a waiting mail or a full disk must not make a rule fire at every pass
    int m_reloads = 0;
    StopScope m_life;
};
