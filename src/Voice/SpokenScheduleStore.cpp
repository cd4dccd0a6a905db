/*
 * Keeps the pending timers and reminders, picks the timer that is due first, and removes entries
 * that match a spoken query.
 */
#include "Voice/SpokenScheduleStore.h"

#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using SpokenSchedulePolicy::Kind;

QString SpokenScheduleItem::kindWord() const
{
    return kind == Kind::Timer ? u"timer"_s : u"reminder"_s;
}

QString SpokenScheduleItem::islandLine(const QDateTime &now) const
{
    return (label.isEmpty() ? kindWord() : label) + u" · "_s
        + SpokenSchedulePolicy::formatDurationForSpeech(SpokenSchedulePolicy::timeLeft(fireAt, now));
}

SpokenScheduleStore &SpokenScheduleStore::shared()
{
    return Platform::current().shared<SpokenScheduleStore>();
}

std::optional<SpokenScheduleItem> SpokenScheduleStore::nextTimer() const
{
    // The list may be in any order: the scan keeps the earliest `fireAt`, and the first of two
    // equal ones. Without a timer the result is empty.
    std::optional<SpokenScheduleItem> next;
    for (const SpokenScheduleItem &item : items()) {
        if (item.kind == Kind::Timer && (!next || item.fireAt < next->fireAt))
            next = item;
    }
    return next;
}

void SpokenScheduleStore::cancel(const QString &query)
{
    const QString wanted = query.trimmed().toLower();
    // Every string starts with the empty one, so a blank query removes everything. The kind must
    // match whole: "timer" takes all timers, "time" only fitting ids and labels.
    m_items.removeIf([&wanted](const SpokenScheduleItem &item) {
        return item.id.toLower().startsWith(wanted) || item.label.toLower().contains(wanted)
            || item.kindWord() == wanted;
    });
    // The list was changed in place, so the signal is sent by hand, even if nothing matched.
    Q_EMIT itemsChanged();
}

#include "moc_SpokenScheduleStore.cpp"
