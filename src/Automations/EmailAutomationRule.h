/*
 * The data of mail automation: a rule tells which mail it wants, what to do with it and how often,
 * and a run records what came of it for one mail. Both are plain values that can be compared and
 * turned into JSON and back. Each enum is tied to the raw names under which it is stored, so
 * changing such a name makes saved rules or runs unreadable.
 */
#pragma once

#include "Platform/Cases.h"

#include <QDateTime>
#include <QJsonObject>

enum class EmailAutomationActionKind { Summarize, DraftReply, FlagUrgent, Extract, HandoffAgent };
CASES(EmailAutomationActionKind, {Summarize, u"summarize", u"Summarize"}, {DraftReply, u"draft_reply", u"Draft reply"},
      {FlagUrgent, u"flag_urgent", u"Flag urgent"}, {Extract, u"extract", u"Extract details"},
      {HandoffAgent, u"handoff_agent", u"Handoff to agent"})

enum class EmailAutomationSchedule { OnEmail, Daily, Weekdays, Weekly };
// Except for OnEmail, these limit how often a rule may fire; it still takes a matching mail to set
// it off.
CASES(EmailAutomationSchedule, {OnEmail, u"on_email"}, {Daily, u"daily"}, {Weekdays, u"weekdays"}, {Weekly, u"weekly"})

enum class EmailAutomationRunStatus { Ok, Partial, Failed, Skipped };
// The marks are labels for the line on the island; the stored form is the word before them.
CASES(EmailAutomationRunStatus, {Ok, u"ok", u"✓"}, {Partial, u"partial", u"·"}, {Failed, u"failed", u"!"},
      {Skipped, u"skipped", u"–"})

/// What is done with which new mail.
struct EmailAutomationRule
{
    QString id;
    QString name;
    bool enabled = true;
    QString senderContains; ///< whole addresses; also names, if mail is only summed up
    // This and the recipient filter are trimmed and matched anywhere in the text, whatever the
    // case. Left empty, they set no limit.
    QString subjectContains;
    QString recipientContains;
    EmailAutomationActionKind action = EmailAutomationActionKind::Summarize;
    QString instructions;
    EmailAutomationSchedule schedule = EmailAutomationSchedule::OnEmail;
    bool notifyIsland = true;
    bool notifySpoken = false;
    QDateTime createdAt;
    // Empty until the first run, which the schedule takes as being due.
    std::optional<QDateTime> lastRunAt;
    qint64 runCount = 0;

    /// For a rule, a run or a hand-off.
    static QString newId();

    bool hasFilter() const;

    static std::optional<EmailAutomationRule> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
    bool operator==(const EmailAutomationRule &) const = default;
};

/// What one rule did with one mail.
struct EmailAutomationRun
{
    QString id;
    QString ruleId;
    QString ruleName;
    QString messageId;
    QString subject;
    QString sender;
    EmailAutomationActionKind action = EmailAutomationActionKind::Summarize;
    EmailAutomationRunStatus status = EmailAutomationRunStatus::Ok;
    QString summary;
    // True only if the mail program reported the draft as opened, not merely asked for.
    bool draftOpened = false;
    QDateTime at;

    QString islandLine() const;

    static std::optional<EmailAutomationRun> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
    bool operator==(const EmailAutomationRun &) const = default;
};
