#pragma once

#include "Platform/Field.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

/// What the toolbar shows while the list is edited.
struct SessionSelection
{
    Q_GADGET
    FIELD(int, count)
    FIELD(bool, hasCandidates)

public:
    bool operator==(const SessionSelection &) const = default;
};

/// A hidden session by its id, or a hidden project by its key.
struct HiddenSession
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, title)
    FIELD(QString, sourceLabel)

public:
    bool operator==(const HiddenSession &) const = default;
};

struct HiddenSessions
{
    Q_GADGET
    FIELD(int, count) ///< with those that no scan finds any more
    FIELD(QList<HiddenSession>, listed)
    FIELD(int, unlisted)

public:
    static HiddenSessions of(const QList<AgentSession> &hidden, const SessionIslandPrefs::Snapshot &prefs,
                             const QList<AgentSession> &visible = {});
    bool operator==(const HiddenSessions &) const = default;
};

/// How far the list reaches into the past, and what its last button says about that.
struct SessionHistoryButton
{
    Q_GADGET
    FIELD(bool, isLoading)
    Q_PROPERTY(QString icon READ icon CONSTANT)
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString help READ help CONSTANT)

public:
    bool leadsBack = false; ///< all of the history is listed
    int extraCount = 0;

    QString icon() const;
    QString title() const;
    QString help() const;
    bool operator==(const SessionHistoryButton &) const = default;
};
