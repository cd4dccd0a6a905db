#pragma once

#include "Platform/Field.h"
#include "Sessions/AgentSession.h"
#include "Settings/CodingAgent.h"

namespace SessionCardMarks {
Q_NAMESPACE

enum Activity { Resting, Working, Waiting, Failed };
Q_ENUM_NS(Activity)

} // namespace SessionCardMarks

/// All that the card of a session shows.
struct SessionCard
{
    Q_GADGET
    FIELD(AgentSession, session)
    FIELD(QString, title)
    FIELD(QString, subtitle)
    FIELD(QList<SessionChatMessage>, lines)
    FIELD(QString, age)
    FIELD(bool, emphasized)
    FIELD(bool, stale)
    FIELD(bool, attention) ///< a notification has led the user here
    FIELD(bool, waitingForUser)
    FIELD(bool, editing)
    FIELD(bool, selected)
    FIELD(bool, renaming)

    Q_PROPERTY(int activity READ activity CONSTANT)
    Q_PROPERTY(int sourceColor READ sourceColor CONSTANT)
    Q_PROPERTY(QString help READ help CONSTANT)
    Q_PROPERTY(QString spokenSummary READ spokenSummary CONSTANT)

public:
    using Activity = SessionCardMarks::Activity;

    /// Never `Waiting`: that depends on the time and the settings, too.
    static Activity activityOf(const AgentSession &session);

    Activity activity() const { return waitingForUser ? Activity::Waiting : activityOf(session); }
    AgentColors::AgentColor sourceColor() const;
    QString help() const;
    /// For a screen reader: tells also what the card shows by colour alone.
    QString spokenSummary() const;

    bool operator==(const SessionCard &) const = default;
};
