/*
 * Answers for one scheduled timer, reminder or alarm: whether a user's words mean it, how it reads
 * in lists and aloud, and how it goes to JSON and back. A query passes a fixed chain of tests (id,
 * whole label, kind, length, time, single label words), and the first that can decide does so.
 * Nothing here reads the clock: callers hand in `now`, so one moment can serve a whole pass. Times
 * are turned to local for people and to UTC for storage.
 */
#include "Errands/Schedule/SpokenScheduleItem.h"

#include "Language/SpokenTime.h"
#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace SpokenSchedulePolicy;

// Used on both the query and the label, so an article or a capital in one of them can't spoil the
// comparison.
static QStringList wordsOf(const QString &text)
{
    QStringList words = Utterance::wordsOf(text.toLower());
    words.removeIf([](const QString &word) { return Text::isAmong(word, {u"the", u"a", u"an", u"my"}); });
    return words;
}

QString SpokenScheduleItem::kindWord() const
{
    const bool isAlarm = kind == Kind::Reminder && label == Cases::label(Kind::Alarm);
    return Cases::rawValue(isAlarm ? Kind::Alarm : kind);
}

bool SpokenScheduleItem::isNamedBy(const QString &query, const QDateTime &now) const
{
    // The kind is sought just at the start or the end: in "fix the alarm panel" the word stays
    // part of the name.
    static const Expression kinds(uR"(\A(?:timer|reminder|alarm)s?\b|\b(?:timer|reminder|alarm)s?\z)");
    const QString wanted = query.trimmed().toLower();
    const bool namesId =
        wanted.size() >= 4 ? id.toLower().startsWith(wanted) : id.toLower() == wanted; // "5" begins many ids
    if (wanted.isEmpty() || namesId || label.compare(wanted, Qt::CaseInsensitive) == 0)
        return true;
    const auto called = kinds->match(wanted);
    if (called.hasMatch() && !called.captured().startsWith(kindWord()))
        return false;
    // Without a kind word the match has length 0, so the query stays whole. "Tea timer" leaves
    // "tea"; a bare "timers" leaves nothing and so names each item of that kind.
    const QString name = QString(wanted).remove(called.capturedStart(), called.capturedLength()).trimmed();
    if (name.isEmpty())
        return true;
    // "The 5 minute timer" is not that of 25 minutes, and "prepare the Friday report" may be for tomorrow.
    if (const auto length = SpokenTime::durationSeconds(name))
        return qAbs(createdAt.secsTo(fireAt) - length->count()) <= 1;
    const auto meant = SpokenTime::meaningOf("at "_L1 + name, now.toLocalTime(), fireAt.toLocalTime().addSecs(-60));
    // A time given without seconds has to find an item that fires within that minute: "17:05"
    // names one due at 17:05:30, but not one due at 17:06:00.
    const auto isIt = [&](const QDateTime &at) {
        return meant.isWholeDay ? at.date() == fireAt.toLocalTime().date() : qAbs(at.secsTo(fireAt)) < 60;
    };
    if (!meant.moments.isEmpty())
        return std::ranges::any_of(meant.moments, isIt);
    // The order of the words doesn't matter, but none may be missing from the label. The check for
    // emptiness is needed because `all_of` is true for an empty list, and a query of mere articles
    // would name everything.
    const QStringList words = wordsOf(name), own = wordsOf(label); // "tea" is not in "call the team"
    return !words.isEmpty() && std::ranges::all_of(words, [&own](const QString &word) { return own.contains(word); });
}

QString SpokenScheduleItem::islandLine(const QDateTime &now) const
{
    const auto left = timeLeft(fireAt, now);
    // At exactly one hour left a reminder still reads "1 hour"; above that it shows its time of
    // day. Timers count down whatever their length.
    const bool isByTheClock = kind != Kind::Timer && left > std::chrono::hours(1);
    return (label.isEmpty() ? kindWord() : label) + u" · "_s
        + (repeats()          ? formatRepeat(firstAt, repeat)
               : isByTheClock ? formatMoment(fireAt.toLocalTime(), now.toLocalTime())
                              : formatDurationForSpeech(left));
}

QString SpokenScheduleItem::spokenFire() const
{
    const QString what = kind == Kind::Timer ? u"Timer done"_s : Cases::label(kind);
    return label.isEmpty() ? what + u'.' : what + ": "_L1 + asASentence(label);
}

QString SpokenScheduleItem::missedLine(const QDateTime &now) const
{
    const QString moment = formatMoment(fireAt.toLocalTime(), now.toLocalTime());
    return label.isEmpty() ? u"%1, %2"_s.arg(kindWord(), moment) : u"%1 (%2, %3)"_s.arg(label, kindWord(), moment);
}

std::optional<SpokenScheduleItem> SpokenScheduleItem::fromJson(const QJsonObject &object)
{
    SpokenScheduleItem item;
    QString kind, fireAt, createdAt;
    const bool isWhole = Json::read(object, "id"_L1, item.id, "kind"_L1, kind, "label"_L1, item.label, "fireAt"_L1,
                                    fireAt, "createdAt"_L1, createdAt);
    item.kind = Cases::fromRawValue<Kind>(kind).value_or(Kind::Timer);
    item.fireAt = QDateTime::fromString(fireAt, Qt::ISODate);
    item.createdAt = QDateTime::fromString(createdAt, Qt::ISODate);
    // Not part of `isWhole`, since `toJson` leaves the key out for items that fire once. An absent
    // or unknown value means `Once`.
    item.repeat = Cases::fromRawValue<Repeat>(object["repeat"_L1].toString()).value_or(Repeat::Once);
    if (item.repeats()) {
        const QDateTime firstAt = QDateTime::fromString(object["firstAt"_L1].toString(), Qt::ISODate);
        // `nextTime` counts from this moment, so it must be valid; `fireAt` stands in, and an
        // invalid `fireAt` rejects the item below.
        item.firstAt = firstAt.isValid() ? firstAt : item.fireAt;
    }
    return isWhole && item.fireAt.isValid() && item.createdAt.isValid() ? std::optional(item) : std::nullopt;
}

// ISODate drops milliseconds, so half a second is added first to round to the nearest:
// 17:04:59.700 becomes 17:05:00 and not 17:04:59. `createdAt` is cut instead, so a reloaded length
// can be a second more: 12:00:00.700 to 12:05:00.700 is stored as 12:00:00 to 12:05:01. That is
// why `isNamedBy` allows one second of difference.
static QString stored(const QDateTime &moment)
{
    return moment.toUTC().addMSecs(500).toString(Qt::ISODate);
}

QJsonObject SpokenScheduleItem::toJson() const
{
    QJsonObject object{{"id"_L1, id},
                       {"kind"_L1, Cases::rawValue(kind)},
                       {"label"_L1, label},
                       {"fireAt"_L1, stored(fireAt)},
                       {"createdAt"_L1, createdAt.toUTC().toString(Qt::ISODate)}};
    if (repeats()) {
        object["repeat"_L1] = Cases::rawValue(repeat);
        object["firstAt"_L1] = stored(firstAt);
    }
    return object;
}
