#pragma once

#include "Errands/Schedule/SpokenSchedulePolicy.h"
#include "Platform/Facilities/ClockTrust.h"

#include <QJsonObject>

struct SpokenScheduleItem
{
    struct Clocks
    {
        ClockTrust trust;
        QDateTime start; ///< what the wall clock showed when the steady one began

        bool operator==(const Clocks &) const = default;
    };

    QString id;
    SpokenSchedulePolicy::Kind kind = SpokenSchedulePolicy::Kind::Timer;
    QDateTime fireAt;
    QString label;
    QDateTime createdAt;
    bool isMoment = false; ///< "at 5", not "in 10 minutes"
    Clocks setBy = {};
    qint64 movedBy = 0; ///< milliseconds that `fireAt` and `createdAt` have followed a clock that was set

    QString kindWord() const { return Cases::rawValue(kind); }
    /// By its id, label or kind. An empty text names every item.
    bool isNamedBy(const QString &query) const;
    /// "tea · 3 minutes"
    QString islandLine(const QDateTime &now) const;
    QString spokenFire() const;
    /// "pasta (timer, today at 17:05)"
    QString missedLine(const QDateTime &now) const;

    /// Whether its time is another one by these clocks.
    bool follow(const Clocks &clocks);

    static std::optional<SpokenScheduleItem> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;

    bool operator==(const SpokenScheduleItem &) const = default;
};
