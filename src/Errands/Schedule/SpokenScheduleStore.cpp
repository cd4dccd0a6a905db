/*
 * Keeps the user's timers, reminders and alarms, saves them as JSON, and announces them when they
 * fall due. Requests enter through `apply`, which picks a `carryOut` by type, or directly through
 * `add` and `cancel`. Changes to the waiting items go through `changed`, which saves, sets the
 * next tick and tells listeners. `tick` moves due items from `m_items` to `m_unseen`, where they
 * stay until the notifications report being seen. Both lists are saved together, so an unseen item
 * loads as a waiting one after a restart and is announced again.
 */
#include "Errands/Schedule/SpokenScheduleStore.h"

#include "Platform/Facilities/Notifications.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"

#include <QUuid>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SpokenSchedulePolicy;

static QDateTime now()
{
    return Platform::current().clock->now();
}

static TurnAnswer reply(const QString &spoken, const QString &chat)
{
    return {chat, spoken};
}

SpokenScheduleStore &SpokenScheduleStore::shared()
{
    return Platform::current().shared<SpokenScheduleStore>();
}

SpokenScheduleStore::SpokenScheduleStore()
    : m_file(BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/spoken-schedules.json"_L1)
{
    const QJsonArray stored = JsonFile::load<QJsonArray>(m_file).value_or(QJsonArray());
    for (const QJsonValue &entry : stored) {
        // An entry that can't be read is skipped by itself; the rest still load. The count below
        // then shows that something was lost.
        if (const auto item = Json::as<SpokenScheduleItem>(entry))
            m_items << *item;
    }
    if (m_items.size() < stored.size() && JsonFile::keepDamaged(m_file)) // the next save would lose the others
        save();
    connect(Platform::current().notifications.get(), &Notifications::seen, this, [this] {
        // The list is emptied in the same step as it is tested, and the file is written again just
        // when there was something to forget.
        if (!std::exchange(m_unseen, {}).isEmpty())
            save();
    });
    // Items that fell due while the program was not running are picked up by the first tick, not
    // here, so nothing is announced during construction.
    tickLater();
}

TurnAnswer SpokenScheduleStore::apply(const Intent &intent)
{
    return std::visit([this](const auto &request) { return carryOut(request); }, intent);
}

Result<SpokenScheduleItem, QString> SpokenScheduleStore::add(const Add &request)
{
    if (const auto reason = refusal(request, now().toLocalTime()))
        return *reason;
    // The delay counts from when the words were said, so time spent on understanding them doesn't
    // push the end back: five minutes asked for at 12:00:00 and added at 12:00:03 still end at
    // 12:05:00.
    const QDateTime start = request.saidAt.isValid() ? request.saidAt.toUTC() : now();
    m_items << SpokenScheduleItem{QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(), request.kind,
                                  start.addSecs(atLeastShortest(request.delay).count()), request.label, start};
    changed();
    return m_items.last();
}

// Takes a copy so that the delay can be raised before it is put into words: a timer for 2 seconds
// is set for 5, and the answer says 5 as well.
TurnAnswer SpokenScheduleStore::carryOut(Add request)
{
    request.delay = atLeastShortest(request.delay);
    const auto item = add(request);
    if (!item)
        return reply(item.error(), item.error());
    QString detail = request.kind == Kind::Timer ? formatDurationForSpeech(request.delay)
                                                 : formatMoment(item->fireAt.toLocalTime(), now().toLocalTime());
    if (request.kind != Kind::Timer && !request.label.isEmpty())
        detail.prepend(request.label + u" · "_s);
    // Spoken relative to `createdAt`, the moment from which the delay was counted, so that adding
    // the delay gives the same time as `fireAt`.
    return reply(confirmSpeak(request, item->createdAt.toLocalTime()),
                 u"• %1 · %2"_s.arg(Cases::label(request.kind), detail));
}

TurnAnswer SpokenScheduleStore::carryOut(const Cancel &request)
{
    QList<SpokenScheduleItem> meant = coming(request.query);
    const auto isCalledSo = [&request](const SpokenScheduleItem &item) {
        return request.query.compare(item.label + u' ' + item.kindWord(), Qt::CaseInsensitive) == 0;
    };
    // An item whose label and kind are exactly the query wins over those that merely contain its
    // words: "rent reminder" takes the one labelled "rent". If none fits exactly, the wider list
    // stays.
    if (request.isOne && std::ranges::any_of(std::as_const(meant), isCalledSo)) // not "call Ann about the rent" too
        meant.removeIf(std::not_fn(isCalledSo));
    QStringList lines;
    for (const SpokenScheduleItem &item : std::as_const(meant))
        lines << u"• "_s + item.islandLine(now());
    lines.removeDuplicates(); // the same one, set twice
    // Asks before anything is removed. Twins with the same line don't count as a choice; they are
    // both still in `meant` and go together.
    if (request.isOne && lines.size() > 1)
        return reply(u"Which one?"_s, u"Which one? None is cancelled yet.\n"_s + lines.join(u'\n'));
    // Removal goes by id and not by the query, since `meant` may have been narrowed, and a query
    // naming a time could mean something else a moment later.
    const QList<SpokenScheduleItem> removed = take([&meant](const SpokenScheduleItem &item) {
        return std::ranges::find(std::as_const(meant), item.id, &SpokenScheduleItem::id) != meant.cend();
    });
    if (removed.isEmpty())
        return reply(u"I couldn't find that one."_s, u"No matching timer or reminder."_s);
    const QString count = QString::number(removed.size());
    const QString what = removed.size() > 1 ? count : removed.first().label;
    return reply(u"Cancelled %1."_s.arg(what.isEmpty() ? u"it"_s : what), u"Cancelled %1 item(s)."_s.arg(count));
}

TurnAnswer SpokenScheduleStore::carryOut(List) const
{
    QStringList lines;
    for (const SpokenScheduleItem &item : coming())
        lines << u"• "_s + item.islandLine(now());
    const QString count = lines.isEmpty() ? u"No timers or reminders."_s : u"%1 coming up."_s.arg(lines.size());
    // With unreadable content the answer must not claim that there are no timers; items that did
    // load are still counted and listed, with the loss as the last line.
    if (!loss().isEmpty())
        return reply(lines.isEmpty() ? u"I can't read your timers and reminders."_s : count,
                     (lines + QStringList{loss()}).join(u'\n'));
    return reply(count, lines.isEmpty() ? u"Nothing scheduled."_s : lines.join(u'\n'));
}

// Unlike the spoken request, this never asks which one is meant: whatever the query names is
// removed, and an empty query removes everything.
QList<SpokenScheduleItem> SpokenScheduleStore::cancel(const QString &query)
{
    return take([&query](const SpokenScheduleItem &item) { return item.isNamedBy(query, now()); });
}

QList<SpokenScheduleItem> SpokenScheduleStore::coming(const QString &query) const
{
    QList<SpokenScheduleItem> sorted = m_items;
    sorted.removeIf([&query](const SpokenScheduleItem &item) { return !item.isNamedBy(query, now()); });
    stableSort(sorted, [](const SpokenScheduleItem &item) { return item.fireAt; });
    return sorted;
}

QString SpokenScheduleStore::loss() const
{
    return JsonFile::missingContent(m_file);
}

std::optional<SpokenScheduleItem> SpokenScheduleStore::nextTimer() const
{
    std::optional<SpokenScheduleItem> next;
    for (const SpokenScheduleItem &item : items()) {
        // A short alarm counts as a timer here. Its whole length decides, not what is left: one
        // set at 6:00 for 7:00 counts, but one set at 5:59 for 7:00 doesn't, even ten minutes
        // before it rings.
        const bool isShortAlarm = item.kind == Kind::Alarm && item.createdAt.secsTo(item.fireAt) <= 3600;
        if ((item.kind == Kind::Timer || isShortAlarm) && (!next || item.fireAt < next->fireAt))
            next = item;
    }
    return next;
}

// Copies the items first, because `removeIf` reports just a count. When nothing matches, nothing
// is saved and no signal goes out.
QList<SpokenScheduleItem> SpokenScheduleStore::take(const std::function<bool(const SpokenScheduleItem &)> &isMeant)
{
    QList<SpokenScheduleItem> taken;
    std::ranges::copy_if(std::as_const(m_items), std::back_inserter(taken), isMeant);
    if (m_items.removeIf(isMeant) > 0)
        changed();
    return taken;
}

void SpokenScheduleStore::save()
{
    // The job captures its own copy of both lists, so later changes to the store can't alter what
    // it writes.
    m_writer.submit([path = m_file, items = m_items + m_unseen] {
        return JsonFile::save(path, items, {QJsonDocument::Indented, Files::Readers::OwnerOnly});
    });
}

void SpokenScheduleStore::changed()
{
    save();
    tickLater();
    Q_EMIT itemsChanged();
}

/// Ticks at least once a second, since the wall clock goes on while the machine sleeps, and may be set.
void SpokenScheduleStore::tickLater()
{
    if (m_items.isEmpty())
        return m_tick.cancel();
    Clock::Duration pause = 1s;
    for (const SpokenScheduleItem &item : std::as_const(m_items)) {
        // Overdue items are passed over, so the pause never becomes zero or negative and stays at
        // a second at most. With 300 ms left to the nearest item, the tick comes after 300 ms.
        if (const Clock::Duration left(now().msecsTo(item.fireAt)); left > 0ms)
            pause = std::min(pause, left);
    }
    m_tick.start(*Platform::current().clock, pause, [this] { tick(); });
}

void SpokenScheduleStore::tick()
{
    // One moment serves the whole pass, so what is due, the next repeats and what is late can't
    // disagree.
    const QDateTime moment = now();
    QList<SpokenScheduleItem> due, left;
    for (SpokenScheduleItem item : std::as_const(m_items)) {
        if (item.fireAt > moment) {
            left << item;
            continue;
        }
        due << item;
        due.last().repeat = Repeat::Once; // it is told again after a restart, if nobody was there to see it
        if (item.repeats()) {
            // Skips the repeats that were missed meanwhile: a daily 09:00 reminder due on Monday,
            // on a machine that wakes on Thursday at 10:00, is told once and next set for Friday.
            item.fireAt = nextTime(item.firstAt, item.repeat, moment);
            left << item;
        }
    }
    // The tick has to be set again on this path too; with due items `changed` does it.
    if (due.isEmpty())
        return tickLater();
    stableSort(due, [](const SpokenScheduleItem &item) { return item.fireAt; });
    // The lists are settled before any banner or signal goes out, so a listener that reads the
    // items no longer finds those that are done.
    m_items = left;
    m_unseen += due;
    changed();
    const auto isLate = [&moment](const SpokenScheduleItem &item) { // the machine slept, or the program did not run
        return item.fireAt.secsTo(moment) > 3600;
    };
    const QString category = u"bh.schedule"_s; // banners with a category are shown even above the open island
    QStringList late;
    for (const SpokenScheduleItem &item : due) {
        if (isLate(item))
            late << item.missedLine(moment);
    }
    // Late items share one banner and one signal, so a long sleep doesn't bring a flood of them.
    // An item up to an hour overdue is still announced by itself below.
    if (!late.isEmpty()) {
        Platform::current().notifications->post(
            {.title = u"Missed"_s, .body = late.join(u'\n'), .category = category, .isLasting = true});
        Q_EMIT missed(late.join(u"; "_s));
    }
    for (const SpokenScheduleItem &item : due) {
        if (isLate(item))
            continue;
        Platform::current().notifications->post({.identifier = "bh-schedule-"_L1 + item.id,
                                                 .title = Cases::label(item.kind),
                                                 .body = item.spokenFire(),
                                                 .category = category,
                                                 .isLasting = true});
        Q_EMIT fired(item);
    }
}

#include "moc_SpokenScheduleStore.cpp"
