#pragma once

#include "Errands/Schedule/SpokenSchedulePolicy.h"

#include <QJsonObject>

struct SpokenScheduleItem
{
    QString id;
    SpokenSchedulePolicy::Kind kind = SpokenSchedulePolicy::Kind::Timer;
    QDateTime fireAt;
    QString label;
    QDateTime createdAt;
    SpokenSchedulePolicy::Repeat repeat = SpokenSchedulePolicy::Repeat::Once;
    QDateTime firstAt = {}; ///< from which the repeats are counted

    /// An alarm may have been set as a reminder with that label.
    QString kindWord() const;
    bool repeats() const { return repeat != SpokenSchedulePolicy::Repeat::Once; }
    /// By its id, or by its kind, its time or words of its label, as in "tea timer". An empty text names every item.
    bool isNamedBy(const QString &query, const QDateTime &now) const;
    /// "tea · 3 minutes", "water the plants · every Monday at 09:00"
    QString islandLine(const QDateTime &now) const;
    QString spokenFire() const;
    /// "pasta (timer, today at 17:05)"
    QString missedLine(const QDateTime &now) const;

    static std::optional<SpokenScheduleItem> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;

    bool operator==(const SpokenScheduleItem &) const = default;
};
