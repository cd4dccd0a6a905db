#pragma once

#include "Automations/EmailAutomationRule.h"

#include <QStringList>

/// The rules, their latest runs and the mails that were dealt with, in three files. Each call goes to the disk, so it
/// is for other threads than the main one, and safe from several. A file that can't be read counts as empty, and is
/// moved aside before it is written. False means that nothing was written.
class EmailAutomationStore
{
public:
    EmailAutomationStore();

    QList<EmailAutomationRule> loadRules() const;
    /// Why there may be more than that, if the file could not be read.
    QString loss() const;
    /// The rule takes the place of the one with its id, else it goes in front.
    bool upsert(const EmailAutomationRule &rule) const;
    bool deleteRule(const QString &id) const;
    /// Changes the rule as it is stored now, if it is still there.
    bool changeRule(const QString &id, const std::function<void(EmailAutomationRule &)> &change) const;

    /// The newest first.
    QList<EmailAutomationRun> loadRuns() const;
    bool appendRun(const EmailAutomationRun &run) const;

    QStringList loadSeen() const;
    bool markSeenMany(const QStringList &ids) const;

private:
    QString m_rules;
    QString m_runs;
    QString m_seen;
};
