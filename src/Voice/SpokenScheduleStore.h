#pragma once

#include "Platform/Published.h"
#include "Voice/SpokenSchedulePolicy.h"

struct SpokenScheduleItem
{
    QString id;
    SpokenSchedulePolicy::Kind kind = SpokenSchedulePolicy::Kind::Timer;
    QDateTime fireAt;
    QString label;

    QString kindWord() const;
    /// "tea · 3 minutes"
    QString islandLine(const QDateTime &now) const;

    bool operator==(const SpokenScheduleItem &) const = default;
};

/// The pending timers and reminders. Nothing sets one yet, so none is stored or fired.
class SpokenScheduleStore : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<SpokenScheduleItem>, items, setItems)

public:
    static SpokenScheduleStore &shared();

    std::optional<SpokenScheduleItem> nextTimer() const;
    /// Removes those that `query` names by id, label or kind; an empty one names all.
    void cancel(const QString &query);
};
