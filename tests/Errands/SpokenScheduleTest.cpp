#include "Errands/Schedule/SpokenScheduleStore.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/ScreenLock.h"

#include "FakeNotifications.h"
#include "TurnStage.h"

#include <QTimeZone>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace SpokenSchedulePolicy;

namespace {

QString summary(const std::optional<Intent> &intent)
{
    if (!intent)
        return {};
    if (const auto *add = std::get_if<Add>(&*intent))
        return u"%1 %2 %3"_s.arg(Cases::rawValue(add->kind), QString::number(add->delay.count()), add->label).trimmed();
    const auto *cancel = std::get_if<Cancel>(&*intent);
    return cancel ? u"cancel "_s + cancel->query : u"list"_s;
}

struct Schedule : testing::Test, TurnStage
{
    QString file() const { return platform.folders.data + "/Brillhaven/spoken-schedules.json"_L1; }
};

} // namespace

TEST(SpokenSchedulePolicy, takesRequestsAndLeavesOtherSentences)
{
    const QDateTime now({2026, 3, 28}, {14, 0}, QTimeZone("Europe/Berlin")); // summer time begins in the night
    const struct { const char *text, *meaning; } cases[] = {
        {"Set a timer for 10 minutes.", "timer 600 10 minutes"}, {"hey Ilvane, can you start a pomodoro?", "timer 1500"},
        {"set a 5 minute timer", "timer 300 5 minute"}, {"set a repeating timer for 5 minutes", ""}, {"set a pasta timer for 3 seconds", "timer 5 pasta"},
        {"timer for 21 hours", "timer 75600 21 hours"}, {"set an alarm for half an hour", "timer 1800 half an hour"},
        {"2h 15m timer", "timer 8100 2h 15m"}, {"wait for 99999999999999999999 hours", "timer 1000000000 99999999999999999999 hours"},
        {"remind me to send the report to Bob in an hour", "reminder 3600 send the report to Bob"},
        {"remind me in 10 minutes", "reminder 600 Reminder"}, {"remind me at 5 to stretch", "reminder 10800 stretch"}, {"remind me at 5 post the report", "reminder 10800 post the report"},
        {"remind me to buy 2 eggs at 5 p.m.", "reminder 10800 buy 2 eggs at 5 p.m"},
        {"remind me at 9 to buy a second monitor", "reminder 25200 buy a second monitor"},
        {"set a reminder to cancel Netflix at 5", "reminder 10800 cancel Netflix at 5"},
        {"Stop the timer.", "cancel timer"}, {"cancel all my timers", "cancel timer"}, {"please cancel my pasta timer", "cancel pasta"},
        {"cancel the reminder to call mom", "cancel call mom"}, {"clear all timers and reminders", "cancel "},
        {"timers", "list"}, {"What timers do I have?", "list"},
        {"the poll timer fires every 5 seconds, fix it", ""}, {"set the poll timer to 5 seconds", ""}, {"set a timeout of 5 minutes", ""},
        {"start the server and wait for 5 seconds", ""}, {"clear the timer in that hook", ""}, {"what timers does the scheduler start", ""},
        {"remind me what changed in the last 24 hours", ""}, {"remind me to stretch", ""}, {"remind me at 7:75", ""},
        {"set a timer for an hour and a half", "timer 5400 an hour and a half"}, {"timer for a quarter of an hour", "timer 900 a quarter of an hour"}, {"set a twenty one minute timer", "timer 1260 21 minute"},
        {"remind me in 0 minutes to call Ann", ""}, {"remind me in ten minutes to buy two eggs", "reminder 600 buy two eggs"}, {"remind me at five thirty to stretch", "reminder 12600 stretch"},
        {"remind me at ten past five to call", ""}, {"remind me to buy 2 eggs", ""}, {"remind me every 5 minutes to stretch", ""},
        {"remind me tomorrow at 3 to call", ""}, {"remind me tomorrow at 9 to call", "reminder 64800 call"}, {"remind me on friday at 5 to pay", "reminder 525600 pay"},
        {"remind me tonight at 9 to call", "reminder 25200 call"}, {"remind me tonight at 1 to call", ""}, {"remind me at 12 to call", ""}, {"remind me in a day at 9 to call", ""}, {"set a timer for half a minute", ""},
        {"set a timer for three quarters of an hour", ""}, {"set a timer for one hundred and twenty minutes", ""}, {"set a timer for about 5 minutes", "timer 300 5 minutes"}, {"I put the tea on, remind me in 3 minutes", "reminder 180 I put the tea on"},
        {"remind me in 2 days to pay", "reminder 172800 pay"}, {"cancel a timer", "cancel timer"},
        {"ok, set a 25 minute focus timer", "timer 1500 focus"}, {"remind me of the call in 10 minutes", "reminder 600 the call"},
        {"I have a meeting at 3, remind me 5 minutes before", ""}, {"remind me about the bug that I fixed 2 hours ago", ""},
        {"set the timer for 1 hour 30 min", "timer 5400 1 hour 30 min"}, {"timer 1h30m", "timer 5400 1h30m"},
        {"remind me on April 5 at 9am to renew", "reminder 669600 renew"}, {"remind me the day after tomorrow at 9 to renew", "reminder 151200 renew"},
        {"remind me to catch the 5:30 train at 5", "reminder 10800 catch the 5:30 train at 5"}, {"remind me to run the 10 minute test at 5", "reminder 10800 run the 10 minute test at 5"},
        {"remind me tomorrow to call Ann at 9", "reminder 64800 call Ann"}, {"remind me to pay every friday at 9", ""}, {"set a timer for 5 minutes and another for 10 minutes", ""},
        {"remind me to leave at 5 at 4:45", "reminder 9900 leave at 5 at 4:45"}, {"I have a call at 5, remind me at 4:45", "reminder 9900 I have a call at 5"},
        {"remind me that the meeting starts at 3", ""}, {"remind me saturday at 9 to call", ""}, {"remind me next saturday at 3 to call", ""}, {"remind me to check the job that runs at 5", ""},
        {"remind me that the bakery shuts at 6", ""}, {"remind me that I have a call at 5", ""}, {"remind me I have to leave at 5", "reminder 10800 I have to leave at 5"},
        {"remind me in 10 minutes. The pasta is on.", "reminder 600 The pasta is on"}, {"remind me in 10 minutes! And tell Claude to go on", ""},
        {"remind me in 10 minutes to stretch. Run the tests in harbour", ""}, {"set a timer for 10 minutes for the pasta. Tell Claude to commit", ""},
        {"set a timer for 10, no, 15 minutes", ""}, {"remind me in 10 minutes to check the oven and what is 2+2", ""},
        {"remind me in 10 minutes, then run the tests", ""}, {"remind me at 3, no 4, to pick up the kids", ""},
        {"remind me in 10 minutes: #42 needs a review", "reminder 600 #42 needs a review"},
        {"remind me to pay the rent tomorrow at 9", "reminder 64800 pay the rent"},
        {"remind me at 9 to call Ann, and tell Codex to run the tests", ""}, {"remind me at 9 to call Ann and tell her the news", "reminder 25200 call Ann and tell her the news"},
        {"remind me at 9 to call Ann, what's 12*13?", ""}, {"remind me in 2 hours to water the plants and show me my sessions", ""},
        {"remind me at 9 to call Ann, is it raining?", ""}, {"set a timer for 10 minutes for the tea, open the log", ""},
        {"remind me in 10 minutes to stretch\nrun the tests", ""}, {"remind me in 2 hours to buy milk, 2 eggs and some bread", "reminder 7200 buy milk, 2 eggs and some bread"},
        {"remind me in 10 minutes: my  password is it’s-Tisch-9!", "reminder 600 my  password is it’s-Tisch-9!"},
        {"in 5 minutes remind me to say thanks", "reminder 300 say thanks"}, {"remind me in 20 minutes or so", ""}, {"remind me at 15:30 to leave", "reminder 5400 leave"},
        {"can you remind me in 10 minutes to call Ann?", "reminder 600 call Ann"}, {"can you remind me in 10 minutes: did Ann call?", "reminder 600 did Ann call?"},
        {"remind me at 3pm London time to join the call", ""}, {"remind me to join the call at 3pm EST", ""}, {"remind me at 5 to walk to the shop", "reminder 10800 walk to the shop"}, {"I have a call, remind me at 3pm EST", ""}, {"remind me at 3pm ET to join the call", ""}, {"remind me at 9 weekdays to stretch", ""},
        {"reminder at 5 dentist", "reminder 10800 dentist"}, {"remind me at 5 call mom to say thanks", "reminder 10800 call mom to say thanks"},
        {"set a timer for, uh, ten minutes", "timer 600 10 minutes"},
        {"remind me about this in 2 hours", ""}, {"remind me in 2 hours about that thing", "reminder 7200 that thing"},
    };
    for (const auto &[text, meaning] : cases)
        EXPECT_EQ(summary(parse(QString::fromUtf8(text), now)), QString::fromUtf8(meaning)) << text;
    EXPECT_EQ(summary(parse(u"remind me at 11 to lock the door"_s, now.addSecs(7 * 3600 + 1800))), u"reminder 5400 lock the door"_s);
    const QDateTime late = now.addSecs(8 * 3600 + 1800);
    EXPECT_EQ(summary(parse(u"remind me at 7 to get up"_s, late)), u"reminder 27000 get up"_s);
    EXPECT_EQ(summary(parse(u"remind me at 9 to get up"_s, late)), u"reminder 34200 get up"_s);
    EXPECT_EQ(summary(parse(u"remind me at 11 to switch off the lights"_s, late)), u"reminder 1800 switch off the lights"_s);
}

TEST_F(Schedule, isSetListedAndCancelledWithoutABrainButNotFromAfar)
{
    EXPECT_EQ(ask("set a timer for 10 minutes"), u"• Timer · 10 minutes"_s);
    ask("remind me to call mom in 2 minutes");
    askFrom(ChatTurnOrigin::Remote, "clear all timers and reminders");
    EXPECT_EQ(ask("list timers"), u"• call mom · 2 minutes\n• 10 minutes · 10 minutes"_s);
    EXPECT_TRUE(ask("cancel the alarm").startsWith("Which one?"_L1)) << "one for 7:15 would be a reminder";
    EXPECT_EQ(ask("cancel all timers"), u"Cancelled 1 item(s)."_s);
    EXPECT_EQ(SpokenScheduleStore::shared().items().value(0).label, u"call mom"_s);
    ask("remind me in 3 minutes to call mom about the cake");
    EXPECT_TRUE(ask("cancel the mom reminder").startsWith("Which one?"_L1));
    EXPECT_EQ(ask("cancel the reminder to call mom"), u"Cancelled 1 item(s)."_s);
    EXPECT_EQ(SpokenScheduleStore::shared().items().value(0).label, u"call mom about the cake"_s);
    script({Brain::says("Done.")});
    ask("stop the heartbeat timer");
    EXPECT_TRUE(brainSaw("heartbeat"));
    EXPECT_TRUE(SpokenScheduleStore::shared().apply(Add{Kind::Timer, 24h * 400}).spoken.startsWith("Not set: timers reach a year ahead"_L1));
    EXPECT_EQ(SpokenScheduleStore::shared().items().size(), 1);
    ask("remind me in 3 hours to stretch");
    EXPECT_TRUE(ask("list timers").contains(QRegularExpression(u"stretch · to(day|morrow) at \\d\\d:\\d\\d"_s)));
}

TEST_F(Schedule, firesOnceOnTimeAndAfterARestart)
{
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    std::optional<SpokenScheduleStore> store(std::in_place);
    store->apply(Add{Kind::Timer, 10s, u"tea"_s});
    store->apply(Add{Kind::Reminder, 60s, u"call"_s});
    platform.time().advance(9999ms);
    EXPECT_TRUE(notifications.shown.isEmpty());
    platform.time().advance(1ms);
    ASSERT_EQ(notifications.shown.size(), 1);
    EXPECT_EQ(notifications.shown[0].body, u"Timer done: tea."_s);
    EXPECT_FALSE(notifications.shown[0].category.isEmpty()) << "The open island would hold it back";
    EXPECT_TRUE(notifications.shown[0].isLasting) << "He may be making the tea";

    notifications.clear();
    store.reset();
    ASSERT_TRUE(Files::replace(file(), Files::read(file())->replace("[", R"([{"id": "of a newer version"},)")));
    for (int starts = 0; starts < 2; ++starts) {
        platform.time().advance(1h);
        store.emplace();
        platform.time().advance(1s);
        Q_EMIT platform.keys->buttonChanged(true);
        store.reset();
    }
    ASSERT_EQ(notifications.shown.size(), 1);
    EXPECT_EQ(notifications.shown[0].body, u"Reminder: call."_s);
}

TEST_F(Schedule, isToldAgainIfTheProgramEndsBeforeAnybodyWasThereToSeeIt)
{
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    const auto start = [&] {
        notifications.clear();
        auto store = std::make_unique<SpokenScheduleStore>();
        platform.time().advance(1s);
        return store;
    };
    const struct { Clock::Duration away; bool isLocked; } cases[] = {
        {1min, true}, {3h, true}, {1min, false}, {3h, false}, // after three hours it is listed as missed
    };
    for (const auto &[away, isLocked] : cases) {
        start()->apply(Add{Kind::Reminder, 10s, u"call"_s});
        platform.time().advance(away);
        ScreenLock::shared().setIsOn(isLocked);
        start();
        auto store = start();
        ASSERT_EQ(notifications.shown.size(), 1);
        Q_EMIT platform.keys->buttonChanged(true);
        ScreenLock::shared().setIsOn(false);
        EXPECT_TRUE(notifications.shown.last().body.contains("call"_L1));
        store.reset();
        start();
        EXPECT_TRUE(notifications.shown.isEmpty());
    }
}

TEST_F(Schedule, whatIsAnHourTooLateIsOnlyListedAsMissed)
{
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    const auto start = [&](std::initializer_list<Add> requests) {
        SpokenScheduleStore store;
        for (const Add &request : requests)
            store.apply(request);
    };
    start({{Kind::Timer, 10min, u"pasta"_s}, {Kind::Reminder, 2h, u"call"_s}, {Kind::Timer, 23h, u"dough"_s}});
    platform.time().advance(23h + 30min);
    SpokenScheduleStore store;
    QStringList told;
    QObject::connect(&store, &SpokenScheduleStore::fired, [&](const SpokenScheduleItem &item) { told << item.label; });
    QObject::connect(&store, &SpokenScheduleStore::missed, [&](const QString &items) { told << items; });
    platform.time().advance(5s);
    ASSERT_EQ(told.size(), 2);
    EXPECT_TRUE(told[0].startsWith("pasta (timer, "_L1) && told[0].contains("; call (reminder, "_L1)) << told[0].toStdString();
    EXPECT_EQ(told[1], u"dough"_s);
    EXPECT_EQ(notifications.shown.size(), 2);
}

TEST_F(Schedule, keepsAFileThatIsNoList)
{
    ASSERT_TRUE(Files::replace(file(), "[{\"cut"));
    EXPECT_TRUE(ask("list my timers").startsWith("spoken-schedules.json could not be read: timers and reminders are missing."_L1));
    SpokenScheduleStore().apply(Add{Kind::Timer, 10s});
    EXPECT_EQ(QFileInfo(file()).dir().entryList({u"spoken-schedules*"_s}).size(), 2);
}

TEST_F(Schedule, comesOnTimeWhateverHappensToTheClock)
{
    const ClockTrust kept{u"one"_s, true}, loose{u"one"_s, false}, keptLater{u"two"_s, true}, looseLater{u"two"_s, false};
    const struct { const char *what; ClockTrust before; Clock::Duration step; ClockTrust after; Clock::Duration untilTimer, untilMoment; } cases[] = {
        {"nothing", kept, 0h, kept, 2h, 2h},
        {"a virtual machine was paused", kept, 1h, kept, 1h, 1h},
        {"somebody sets the clock forward", kept, 1h, loose, 2h, 1h},
        {"somebody sets it back", kept, -1h, loose, 2h, 3h},
        {"somebody sets it who never has a network", loose, 1h, loose, 2h, 1h},
        {"the same, back", loose, -1h, loose, 2h, 3h},
        {"the network puts a wrong clock right", loose, -2h, kept, 2h, 4h},
        {"the machine was off", kept, 1h, keptLater, 1h, 1h},
        {"the same, without a network", kept, 1h, looseLater, 1h, 1h},
    };
    for (const auto &[what, before, step, after, untilTimer, untilMoment] : cases) {
        ClockTrust trust = before;
        std::optional<SpokenScheduleStore> store(std::in_place, [&] { return trust; });
        store->apply(Add{Kind::Timer, 3h, u"dough"_s});
        store->apply(Add{Kind::Reminder, 3h, u"call"_s, true});
        platform.time().advance(1h);
        trust = after;
        platform.time().setForward(step);
        platform.time().advance(1s);
        for (const char *place : {"while it runs", "after its next start"}) {
            const auto left = [&](int item) {
                const auto exact = timeLeft(store->items().value(item).fireAt, platform.clock->now());
                return std::chrono::round<std::chrono::hours>(exact);
            };
            EXPECT_EQ(left(0), untilTimer) << what << ' ' << place;
            EXPECT_EQ(left(1), untilMoment) << what << ' ' << place;
            store.reset();
            store.emplace([&] { return trust; });
        }
        store->cancel({});
    }
}

TEST_F(Schedule, onlyAMomentComesAgainWhenTheClockIsSetBack)
{
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    SpokenScheduleStore store([] { return ClockTrust{u"one"_s, false}; });
    store.apply(Add{Kind::Timer, 10min, u"tea"_s});
    store.apply(Add{Kind::Reminder, 10min, u"call"_s, true});
    platform.time().advance(15min);
    EXPECT_EQ(notifications.shown.size(), 2);
    notifications.clear();
    platform.time().setForward(-1h);
    platform.time().advance(54min);
    EXPECT_TRUE(notifications.shown.isEmpty());
    platform.time().advance(2min);
    ASSERT_EQ(notifications.shown.size(), 1);
    EXPECT_EQ(notifications.shown[0].body, u"Reminder: call."_s);
}

TEST_F(Schedule, comesAtItsTimeThoughTheMachineStartsWithAWrongClock)
{
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    const struct { Clock::Duration untilNetwork, ahead; QStringList tooEarly; } cases[] = {
        {30s, 2h, {}},
        {10min, 1h + 30min, {u"Reminder"_s}},
        {1h - 65s, 30min, {u"Reminder"_s}},
        {10min, 3h, {u"Missed"_s}},
    };
    for (const auto &[untilNetwork, ahead, tooEarly] : cases) {
        notifications.clear();
        ClockTrust trust{u"one"_s, true};
        SpokenScheduleStore([&] { return trust; }).apply(Add{Kind::Reminder, 1h, u"call"_s, true});
        trust = {u"two"_s, false};
        platform.time().setForward(ahead); // as another system has left it
        SpokenScheduleStore store([&] { return trust; });
        platform.time().advance(untilNetwork);
        QStringList titles;
        for (const Notification &notification : std::as_const(notifications.shown))
            titles << notification.title;
        EXPECT_EQ(titles, tooEarly);
        notifications.clear();
        platform.time().setForward(-ahead);
        trust.isKept = true;
        platform.time().advance(1h - untilNetwork - 1s);
        EXPECT_TRUE(notifications.shown.isEmpty());
        platform.time().advance(1min);
        ASSERT_EQ(notifications.shown.size(), 1);
        EXPECT_EQ(notifications.shown[0].body, u"Reminder: call."_s);
        notifications.clear();
    }
}
