/*
 * Measures the publication of sixty session cards when one of them has changed. Two listings are
 * made beforehand and published in turn, and they differ only in the last message of card 30. A
 * feed model is attached and shown, so the work on its rows is part of the time, and its signals
 * are counted alongside.
 */
#include "App/AppState.h"
#include "App/Sessions/SessionFeedModel.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Platform.h"
#include "Sessions/SessionListing.h"

#include "BackgroundWork.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

/// No text is shared with an earlier one, as after a real scan.
SessionListing sixtyCards(const QDateTime &now, int round)
{
    SessionListing listing;
    for (int number = 0; number < 60; ++number) {
        // Card 30 ends its answer with the round, 0 or 1, and the others end theirs with 0.
        const QString answer = u"The importer now goes by the day of departure. "_s.repeated(8);
        listing.cards << AgentSession{.id = u"claude:%1"_s.arg(number),
                                      .source = u"claude"_s,
                                      .cwd = u"/nowhere/project-%1"_s.arg(number),
                                      .projectName = u"project-%1"_s.arg(number),
                                      .recentMessages = {{.isUser = true, .text = u"Why do crossings vanish?"_s},
                                                         {.text = answer + QString::number(number == 30 ? round : 0)}},
                                      .lastActivity = now.addSecs(-number)};
        listing.liveIDs << listing.cards.last().id;
    }
    return listing;
}

/// The column "CPU" is the main thread's: the publication, the rows, and all that comes back to it from the background.
void publishSixtyCardsWithOneChanged(benchmark::State &state)
{
    const QTemporaryDir place;
    Platform platform(std::make_unique<SystemClock>());
    platform.folders = {.home = place.path(), .data = place.path()};
    AppState app;
    SessionsState &sessions = *app.sessions();
    const QDateTime now = platform.clock->now();
    // Waits for the background work, so that no round leaves a part of its cost to the next.
    const auto publish = [&](const SessionListing &listing) {
        sessions.applyLiveAndHistory(listing);
        finishBackgroundWork(sessions);
    };
    // Both get the same `now`, or every card would differ in its last activity.
    const SessionListing listings[] = {sixtyCards(now, 0), sixtyCards(now, 1)};
    SessionFeedModel feed;
    feed.setApp(&app);
    feed.setIsShown(true);
    // Fills the model before the counting begins, so the first insertions are not among the rows
    // touched.
    publish(listings[0]);

    using Model = KeyedListModel;
    double rows = 0;
    // Adds one for each signal, however many rows the signal spans.
    const auto count = [&rows] { ++rows; };
    const Model *model = &feed;
    QObject::connect(model, &Model::dataChanged, model, count);
    QObject::connect(model, &Model::rowsInserted, model, count);
    QObject::connect(model, &Model::rowsMoved, model, count);
    QObject::connect(model, &Model::rowsRemoved, model, count);
    int round = 0;
    for (auto _ : state)
        publish(listings[++round % 2]);
    state.counters["rowsTouched"] = benchmark::Counter(rows, benchmark::Counter::kAvgIterations);
}

} // namespace

BENCHMARK(publishSixtyCardsWithOneChanged)->Iterations(200)->Unit(benchmark::kMicrosecond);
