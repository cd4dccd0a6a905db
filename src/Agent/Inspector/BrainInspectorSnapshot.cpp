/*
 * Gathers the state of several shared stores into one value of plain strings and lists, for
 * display. The caller supplies the last tools, the open confirmation and the time; the rest is
 * read from the stores at the moment of the call. Each list is kept to a handful of entries.
 */
#include "Agent/Inspector/BrainInspectorSnapshot.h"

#include "Agent/Inspector/BrainInspectorLog.h"
#include "Hands/WorldDeltaStore.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Voice/Talk/BackgroundTalkWork.h"
#include "Voice/Talk/VoiceThreadStore.h"

using namespace Qt::StringLiterals;

// A mail card is named by its kind, any other by its tool.
static QString lineOf(const IslandConfirm &card)
{
    return (card.kind == IslandConfirm::Kind::Mail ? u"E-mail"_s : card.tool) + u" · "_s + card.reason;
}

BrainInspectorSnapshot BrainInspectorSnapshot::capture(const QStringList &lastTools,
                                                       const std::optional<IslandConfirm> &confirm,
                                                       const QDateTime &now)
{
    const VoiceThreadStore &threads = VoiceThreadStore::shared();
    const BrainInspectorLog &log = BrainInspectorLog::shared();
    // Optional values become empty strings here, so that a reader of the snapshot has no missing
    // case to handle. The handoff is tested before its note is read, since there may be none.
    BrainInspectorSnapshot snapshot{.lastSuppressed = log.lastSuppressed().value_or(QString()),
                                    .lastVerify = log.lastVerify().value_or(QString()),
                                    .lastTools = lastTools,
                                    .voiceThreadTitle = threads.currentThread().title,
                                    .voiceThreadKind = threads.currentThread().kind,
                                    .voiceUserTurns = threads.currentThread().userTurns,
                                    .handoffNote =
                                        threads.peekPendingHandoff() ? threads.peekPendingHandoff()->note : QString(),
                                    .confirmLine = confirm ? lineOf(*confirm) : QString()};
    for (const WorldDelta &delta : WorldDeltaStore::shared().recent(5))
        snapshot.worldDeltas << delta.skillId + ": "_L1 + delta.summary;
    // `mid` gives what there is if there are fewer than four jobs.
    for (const BackgroundTalkJob &job : BackgroundTalkWork::shared().jobs().mid(0, 4))
        snapshot.backgroundJobs << Cases::rawValue(job.status) + u" · "_s + Text::first(job.task, 48);

    // A list of its own, so sorting it leaves the store's order alone.
    QList<SpokenScheduleItem> items = SpokenScheduleStore::shared().items();
    // Sorted before the cut below, so that the four shown are the earliest to fire. Items due at
    // the same time keep their order.
    stableSort(items, [](const SpokenScheduleItem &item) { return item.fireAt; });
    for (const SpokenScheduleItem &item : items.mid(0, 4))
        snapshot.schedules << item.islandLine(now);
    return snapshot;
}

#include "moc_BrainInspectorSnapshot.cpp"
