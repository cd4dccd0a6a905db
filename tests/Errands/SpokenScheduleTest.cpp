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
    if (const auto *unclear = std::get_if<Unclear>(&*intent))
        return unclear->answer;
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
        {"Set a timer for 10 minutes.", "timer 600"}, {"hey Ilvane, can you start a pomodoro?", "timer 1500"}, {"timer 5 minutes", "timer 300"},
        {"set a 5 minute timer", "timer 300"}, {"ok, set a 25 minute focus timer", "timer 1500 focus"}, {"2h 15m timer", "timer 8100"},
        {"set a pasta timer for 3 seconds", "timer 5 pasta"}, {"set a timer for ten minutes for the pasta", "timer 600 the pasta"},
        {"set a timer for the laundry for 40 minutes", "timer 2400 the laundry"}, {"set a timer for an hour and a half", "timer 5400"}, {"set a 20 minute timer for the build", "timer 1200 the build"}, {"set a timer for 1,500 seconds", "timer 1500"}, {"set a timer for 1,5 hours", "timer 5400"}, {"set an alarm for half an hour", "alarm 1800"}, {"set an alarm for 7 tomorrow", "alarm 57600"},
        {"remind me to send the report to Bob in an hour", "reminder 3600 send the report to Bob"}, {"remind me in 10 minutes", "reminder 600 Reminder"},
        {"remind me in ten minutes to buy two eggs", "reminder 600 buy two eggs"}, {"in 5 minutes remind me to say thanks", "reminder 300 say thanks"},
        {"remind me at 5 to stretch", "reminder 10800 stretch"}, {"remind me at 18:00 to stretch", "reminder 14400 stretch"}, {"set a reminder for 5 pm: standup", "reminder 10800 standup"}, {"remind me at five thirty about the call", "reminder 12600 the call"},
        {"remind me to buy 2 eggs at 5 p.m.", "reminder 10800 buy 2 eggs"}, {"remind me to catch the 5:30 train at 5", "reminder 10800 catch the 5:30 train"},
        {"remind me tomorrow morning to call Ann", "reminder 64800 call Ann"},
        {"remind me tomorrow to call Ann at 9", "reminder 64800 call Ann"}, {"remind me tomorrow to call Ann at noon", "reminder 75600 call Ann"},
        {"remind me to pay the rent tomorrow at 9", "reminder 64800 pay the rent"},
        {"remind me tonight to water the plants", "reminder 21600 water the plants"}, {"remind me next Monday at 10 to pay", "reminder 154800 pay"},
        {"Remind me on Saturday to pay", "reminder 583200 pay"}, {"remind me on April 5 at 9am to renew", "reminder 669600 renew"},
        {"set a reminder: buy milk, 2 eggs and some bread at 5", "reminder 10800 buy milk, 2 eggs and some bread"},
        {"remind me in 10 minutes: my  password is it’s-Tisch-9!", "reminder 600 my  password is it’s-Tisch-9!"},
        {"Stop the timer.", "cancel timer"}, {"cancel all my timers", "cancel timer"}, {"please cancel my pasta timer", "cancel pasta timer"},
        {"cancel the reminder to call mom", "cancel call mom reminder"}, {"clear all timers and reminders", "cancel "},
        {"cancel the 7 am alarm", "cancel 7 am alarm"}, {"Cancel all alarms.", "cancel alarm"},
        {"timers", "list"}, {"What timers do I have?", "list"}, {"What are my reminders?", "list"},
        // A preposition may be the verb's, and a day's name a person's. A day that isn't understood must not become another one
        {"remind me to turn on the oven at 5pm", "reminder 10800 turn on the oven"}, {"remind me at 5pm to look at the first draft", "reminder 10800 look at the first draft"}, {"remind me to call Jan at 5pm", "reminder 10800 call Jan"}, {"remind me to put on sun cream at 5pm", "reminder 10800 put on sun cream"},
        {"remind me to pay the rent on payday at 9", ""}, {"remind me to ring on mom's birthday at 9", ""}, {"remind me to pay the rent on the last day of school at 9", ""}, {"remind me to pay the rent on February first at 9", ""}, {"remind me to shop on Black Friday at 9", ""},
        {"remind me to turn on the oven Sunday at 2pm", "reminder 82800 turn on the oven"}, {"remind me to ring Ann on the third Friday at 9", ""}, {"remind me to pay the rent on the fifth at 9", ""}, {"remind me to get sweets on Halloween at 5pm", ""}, {"remind me to call mom on Diwali at 5pm", ""},
        // Another time, another wish or a correction
        {"remind me to leave at 5 at 4:45", ""}, {"remind me to take the pill at 8 and lock the door at 10", ""}, {"set a timer for 5 minutes and another for 10 minutes", ""},
        {"set a timer for 10, no, 15 minutes", ""}, {"set a timer for 5", ""}, {"set a timer for 3:30", ""}, {"start a 0:45 timer", ""}, {"remind me at 3, no 4, to pick up the kids", ""}, {"remind me at ten to nine to call", ""},
        {"remind me at 9 to call Ann, and tell Codex to run the tests", ""}, {"remind me in 10 minutes to check the oven and what is 2+2", ""},
        {"remind me to send the plan for tomorrow", ""}, {"remind me Monday at 9 to pay the first one", ""}, {"remind me to change the cron job to 5am", ""}, {"remind me to tell Ann the meeting is at 4pm", ""}, {"remind me to check that the backup ran at 3am", ""},
        {"remind me to turn the oven on at 5pm", "reminder 10800 turn the oven on"}, {"remind me on Friday 16 to pay the rent", ""}, {"remind me to read this tonight", ""}, {"remind me every 5 minutes to stretch", ""}, {"set a repeating timer for 5 minutes", ""},
        {"remind me every Monday at 9 to call Ann", ""}, {"remind me to call Ann every Monday at 9", ""}, {"remind me at 9 every day to stretch", ""}, {"every day at 9 remind me to stretch", ""},
        {"remind me on Mondays at 9 to call Ann", ""}, {"remind me daily at 9 to stretch", ""}, {"set a daily reminder at 9 to stretch", ""}, {"set a weekly reminder for Monday at 9 to stretch", ""}, {"remind me at 9 on weekdays to stretch", ""},
        {"set an alarm for 7 every weekday", ""}, {"set an alarm for 7 on weekdays", ""}, {"set a daily alarm for 7", ""}, {"wake me every day at 7", ""}, {"remind me on the 1st of every month to pay the rent", ""}, {"remind me each morning to stretch", ""},
        {"remind me at 9 to stretch every day", ""}, {"remind me tomorrow at 9 to pay the rent, every month", ""}, {"remind me at 9 to stretch daily", ""}, {"remind me monthly to pay the rent on the 1st", ""}, {"remind me at 9 to stretch, repeat daily", ""},
        {"remind me in 10 minutes to stretch\nrun the tests", ""}, {"remind me to fetch the bread at 4pm and the milk at 5:30pm", ""}, {"remind me to call Ann tomorrow and Bob on Friday", ""},
        {"set an alarm for 8 for tomorrow", ""}, {"remind me to call Bob Fri at 3pm", ""}, {"remind me to pay the rent the 1st at 10am", ""},
        // Nothing is named, or it isn't said to the assistant
        {"remind me to stretch", ""}, {"remind me about this in 2 hours", ""}, {"remind me that the bakery shuts at 6", ""}, {"remind me at 7:75 to call", ""},
        {"remind me at 3pm London time to join the call", ""}, {"remind me to join the call at 3pm EST", ""}, {"remind me what changed in the last 24 hours", ""},
        {"the poll timer fires every 5 seconds, fix it", ""}, {"set the poll timer to 5 seconds", ""}, {"clear the timer in that hook", ""},
    };
    for (const auto &[text, meaning] : cases)
        EXPECT_EQ(summary(parse(QString::fromUtf8(text), now)), QString::fromUtf8(meaning)) << text;
}

TEST(SpokenSchedulePolicy, guessesNoHalfOfTheDay)
{
    const struct { int hour; const char *text, *meaning; } cases[] = {
        {22, "set an alarm for 6:30", "alarm 28200"}, {22, "set an alarm for 11", "alarm 1200"}, {14, "set an alarm for 4", "alarm 4800"},
        {14, "set an alarm for 7 on Tuesday", "alarm 58800"}, {14, "set an alarm for 4 tomorrow", "Say 4 am or 4 pm."},
        {22, "remind me at 6:30 to run", "reminder 28200 run"}, {14, "remind me at 5 to leave", "reminder 8400 leave"}, {22, "remind me at 5 to leave", "Say 5 am or 5 pm."},
        {14, "remind me tomorrow at 5 to leave", "Say 5 am or 5 pm."}, {14, "remind me to book a table on Friday at 7:15", "Say 7:15 am or 7:15 pm."},
        {14, "remind me today at 5 to leave", "reminder 8400 leave"}, {14, "remind me tomorrow at 9 to stretch", "reminder 66000 stretch"}, {14, "remind me tomorrow at 12 to eat", "reminder 76800 eat"},
    };
    for (const auto &[hour, text, meaning] : cases)
        EXPECT_EQ(summary(parse(QString::fromUtf8(text), QDateTime({2026, 3, 2}, {hour, 40}, QTimeZone::utc()))), QString::fromUtf8(meaning)) << hour << ": " << text;
}

TEST_F(Schedule, countsFromWhenItWasSaid)
{
    const QDateTime saidAt = platform.clock->now().addSecs(-40);
    chat().turns().runOrchestratorChatTurn(
        {.turn = {.userText = u"set a timer for 2 minutes"_s, .origin = ChatTurnOrigin::LocalVoice}, .saidAt = saidAt});
    EXPECT_EQ(reply(), u"• Timer · 2 minutes"_s);
    EXPECT_EQ(SpokenScheduleStore::shared().items().value(0).fireAt, saidAt.addSecs(120));
}

TEST_F(Schedule, leavesAnUnclearHourToTheBrain)
{
    EXPECT_EQ(ask("remind me tomorrow at 5 to leave"), u"Say 5 am or 5 pm."_s);
    script({Brain::says("In the morning.")});
    EXPECT_EQ(ask("remind me tomorrow at 5 to leave"), u"In the morning."_s);
    EXPECT_TRUE(SpokenScheduleStore::shared().items().isEmpty());
}

TEST_F(Schedule, leavesToTheBrainWhatWasJustTalkedAbout)
{
    ask("remind me tomorrow");
    ask("remind me in an hour");
    EXPECT_EQ(SpokenScheduleStore::shared().items().size(), 2) << "There is no brain to ask";
    chat().publishChat({});
    script({Brain::says("From the brain.")});
    ask("remind me tomorrow");
    EXPECT_EQ(SpokenScheduleStore::shared().items().size(), 3) << "Nothing was talked about";
    ask("when does the last train to Bergen leave?");
    EXPECT_EQ(ask("remind me tomorrow"), u"From the brain."_s);
    ask("remind me tomorrow to stretch");
    EXPECT_EQ(SpokenScheduleStore::shared().items().size(), 4);
}

TEST_F(Schedule, isSetListedAndCancelledWithoutABrainButNotFromAfar)
{
    EXPECT_EQ(ask("set a timer for 10 minutes"), u"• Timer · 10 minutes"_s);
    ask("remind me to call mom in 2 minutes");
    askFrom(ChatTurnOrigin::Remote, "clear all timers and reminders");
    EXPECT_EQ(ask("list timers"), u"• call mom · 2 minutes\n• timer · 10 minutes"_s);
    EXPECT_EQ(ask("cancel the alarm"), u"No matching timer or reminder."_s);
    ask("set an alarm for 7:15 am");
    EXPECT_EQ(ask("cancel the alarm"), u"Cancelled 1 item(s)."_s);
    ask("set an alarm for 6:45 am");
    ask("set an alarm for 7 am");
    EXPECT_EQ(ask("cancel the 7 am alarm"), u"Cancelled 1 item(s)."_s);
    EXPECT_EQ(SpokenScheduleStore::shared().items().last().fireAt.toLocalTime().time().minute(), 45);
    EXPECT_EQ(ask("cancel all alarms"), u"Cancelled 1 item(s)."_s);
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

TEST_F(Schedule, cancelsOnlyWhatIsOfThatKindNameOrTime)
{
    platform.time().setForward(std::chrono::seconds(platform.clock->now().toLocalTime().time().secsTo({14, 0})));
    const int toFriday = (5 - platform.clock->now().toLocalTime().date().dayOfWeek() + 7) % 7 + 7;
    const struct { const char *said; QStringList left; } cases[] = {
        {"cancel all alarms", {u"tea"_s, u"test the smoke alarm"_s, u"prepare the Friday report"_s, u"pay"_s}},
        {"cancel all reminders", {u"tea"_s, u""_s, u"Alarm"_s}},
        {"cancel the Friday reminders", {u"tea"_s, u""_s, u"Alarm"_s, u"test the smoke alarm"_s, u"prepare the Friday report"_s}},
        {"cancel the smoke timer", {u"tea"_s, u""_s, u"Alarm"_s, u"test the smoke alarm"_s, u"prepare the Friday report"_s, u"pay"_s}},
    };
    for (const auto &[said, left] : cases) {
        SpokenScheduleStore &store = SpokenScheduleStore::shared();
        store.cancel({});
        for (const Add &item : {Add{Kind::Timer, 10min, u"tea"_s}, Add{Kind::Alarm, 15min}, Add{Kind::Reminder, 16h, u"Alarm"_s}, // as they were once kept
                                Add{Kind::Reminder, 2h, u"test the smoke alarm"_s}, Add{Kind::Reminder, 24h * (toFriday - 1), u"prepare the Friday report"_s},
                                Add{Kind::Reminder, 24h * toFriday, u"pay"_s}})
            ASSERT_TRUE(store.add(item));
        ask(said);
        QStringList labels;
        for (const SpokenScheduleItem &item : store.items())
            labels << item.label;
        EXPECT_EQ(labels, left) << said;
    }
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

TEST(SpokenSchedulePolicy, countsRepeatsFromTheFirst)
{
    const struct { const char *first; Repeat repeat; const char *now, *next, *text; } cases[] = {
        {"2026-03-27T09:00", Repeat::Day, "2026-03-31T09:00", "2026-04-01T09:00", "every day at 09:00"}, // over the change to summer time
        {"2026-03-06T09:00", Repeat::Weekday, "2026-03-06T09:00", "2026-03-09T09:00", "every weekday at 09:00"},
        {"2026-03-02T09:00", Repeat::Week, "2026-03-20T10:00", "2026-03-23T09:00", "every Monday at 09:00"},
        {"2026-01-31T09:00", Repeat::Month, "2026-02-28T09:00", "2026-03-31T09:00", "every month on the 31st at 09:00"},
    };
    for (const auto &[first, repeat, now, next, text] : cases) {
        const auto at = [](const char *time) { return QDateTime::fromString(QString::fromUtf8(time), Qt::ISODate); };
        EXPECT_EQ(nextTime(at(first), repeat, at(now)), at(next)) << text;
        EXPECT_EQ(formatRepeat(at(first), repeat), QString::fromUtf8(text));
    }
}

TEST_F(Schedule, repeatsAfterEachTimeAndOnceAfterALongSleep)
{
    auto &notifications = platform.use<FakeNotifications>(platform.notifications);
    const QDateTime first = platform.clock->now().addSecs(60);
    const QByteArray stored = R"([{"id":"A1","kind":"reminder","label":"stretch","repeat":"day","createdAt":"2026-01-01T09:00:00Z",)"
                              R"("firstAt":"%","fireAt":"%"}])";
    ASSERT_TRUE(Files::replace(file(), QByteArray(stored).replace("%", first.toUTC().toString(Qt::ISODate).toUtf8())));
    std::optional<SpokenScheduleStore> store(std::in_place);
    const struct { Clock::Duration away; int days; } cases[] = {{60s, 1}, {24h, 2}, {24h * 10, 12}};
    for (const auto &[away, days] : cases) {
        notifications.clear();
        store.reset(); // the one that nobody has seen is told again, and is not another one that repeats
        platform.time().advance(away);
        store.emplace();
        platform.time().advance(1s);
        Q_EMIT platform.keys->buttonChanged(true);
        EXPECT_EQ(notifications.shown.size(), 1) << days;
        ASSERT_EQ(store->items().size(), 1);
        EXPECT_EQ(store->items().first().fireAt, first.addDays(days));
        EXPECT_TRUE(store->items().first().islandLine(platform.clock->now()).startsWith(u"stretch · every day at "_s));
    }
}

TEST_F(Schedule, keepsAFileThatIsNoList)
{
    ASSERT_TRUE(Files::replace(file(), "[{\"cut"));
    EXPECT_TRUE(ask("list my timers").startsWith("spoken-schedules.json could not be read: timers and reminders are missing."_L1));
    SpokenScheduleStore().apply(Add{Kind::Timer, 10s});
    EXPECT_EQ(QFileInfo(file()).dir().entryList({u"spoken-schedules*"_s}).size(), 2);
}
