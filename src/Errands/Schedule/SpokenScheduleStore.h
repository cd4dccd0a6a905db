#pragma once

#include "Errands/Schedule/SpokenScheduleItem.h"
#include "Language/TurnAnswer.h"
#include "Platform/DelayedWork.h"
#include "Platform/Published.h"
#include "Platform/Result.h"
#include "Platform/Storage/BackgroundWriter.h"

/// The pending timers and reminders. One that came due while the program was not running fires soon after its start;
/// after more than an hour it is only listed as missed.
class SpokenScheduleStore : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<SpokenScheduleItem>, items, setItems) ///< in the order in which they were added

public:
    static SpokenScheduleStore &shared();
    /// Reads its file.
    SpokenScheduleStore();

    TurnAnswer apply(const SpokenSchedulePolicy::Intent &intent);
    /// The new one, or the reason why there is none.
    Result<SpokenScheduleItem, QString> add(const SpokenSchedulePolicy::Add &request);
    /// Those that `query` names. The next one comes first.
    QList<SpokenScheduleItem> coming(const QString &query = {}) const;
    /// Removes all of these.
    QList<SpokenScheduleItem> cancel(const QString &query);
    /// Or alarm, if that was set for less than an hour.
    std::optional<SpokenScheduleItem> nextTimer() const;
    /// What to say of others that could not be read.
    QString loss() const;

    /// After it has left the list, or has its next time there. The desktop has been told too.
    Q_SIGNAL void fired(const SpokenScheduleItem &item);
    /// All that came due more than an hour ago, in one text.
    Q_SIGNAL void missed(const QString &items);

private:
    TurnAnswer carryOut(SpokenSchedulePolicy::Add request);
    TurnAnswer carryOut(const SpokenSchedulePolicy::Cancel &request);
    TurnAnswer carryOut(SpokenSchedulePolicy::List) const;
    TurnAnswer carryOut(const SpokenSchedulePolicy::Unclear &request) const { return {request.answer}; }

    QList<SpokenScheduleItem> take(const std::function<bool(const SpokenScheduleItem &)> &isMeant);
    void changed();
    void save();
    void tickLater();
    void tick();

    const QString m_file;
    QList<SpokenScheduleItem> m_unseen; ///< have come, and stay in the file until the user was there to see it
    BackgroundWriter m_writer{QStringLiteral("Timers and reminders")};
    DelayedWork m_tick;
};
