#include "App/Turn/TurnTextPolicy.h"
#include "Errands/Schedule/SpokenSchedulePolicy.h"
#include "Hands/HandsRuntime.h"

#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace SpokenSchedulePolicy;

/// What answers it without a brain.
static QString takerOf(const QString &said, const QDateTime &now)
{
    if (const auto intent = parse(said, now)) {
        const auto *add = std::get_if<Add>(&*intent);
        return add ? Cases::rawValue(add->kind) : std::holds_alternative<List>(*intent) ? u"list"_s : u"cancel"_s;
    }
    if (TurnTextPolicy::looksLikeHostHardwareQuery(said))
        return u"hardware"_s;
    const HandsSkill *skill = HandsRuntime::shared().match({said, {{u"ledger"_s, u"/home/ann/ledger"_s}}});
    return skill ? skill->id().section(u'.', 1, 1) : QString();
}

TEST(Sentences, reachTheShortcutThatIsMeantOrTheBrain)
{
    const TestPlatform platform;
    const struct
    {
        const char *taker;
        QList<const char *> sentences;
    } cases[] = {
        {"timer", {"timer 5 minutes", "Hey Ilvane, could you set a timer for ten minutes, please?", "set the timer for 1 hour 30 min"}},
        {"reminder",
         {"remind me to catch the 5:30 train at 5", "remind me to buy bread and butter at 5", "remind me tomorrow morning to call Ann", "remind me tonight to check the oven and the washing machine", "set a reminder: call Ann tomorrow at 9"}},
        {"list", {"what timers do I have?", "what are my timers?", "show me my reminders", "are there any timers running"}},
        {"cancel", {"cancel the pasta timer", "clear all timers and reminders"}},
        {"travel",
         {"Flights from Oslo to Lisbon on February 9 one way for 2 people any time", "what's the cheapest flight to Rome next weekend",
          "a flight from Berlin to Madrid on May 4, back on May 9, for 3 people, doesn't matter when",
          "Find a nonstop flight to Boston, just me.", "flights to Berlin for a database conference"}},
        {"note", {"Note: the flight to Bergen is on the 9th", "jot down: the wifi password is sunflower", "add a note called Groceries", "new note titled Ideas"}},
        {"github", {"open my github", "show the ledger on github", "open ledger's github page"}},
        {"repo", {"git status", "what's still uncommitted in ledger", "is the repo clean?", "tell me the status of the repo"}},
        {"stt", {"which is faster, whisper or parakeet", "run the dictation benchmark again"}},
        {"hardware", {"how much RAM do I have", "what's my mac", "show me the specs of this laptop", "which computer am I on?", "remember my specs"}},
        {"",
         {// Two orders
          "remind me to call Ann in 10 minutes, then Bob in 20", "remind me to take the pill at 8 and lock the door at 10",
          "remind me in 10 minutes to call Ann, in 20 to call Bob", "remind me at 8 to take the pill and at 10 to lock the door",
          "set a timer for 5 minutes and another for 10 minutes",
          "set a timer of 9 minutes for the pasta and another one of 20 for the sauce",
          "set a timer for 5 and 10 minutes", "set a timer for 6 minutes for the eggs and 10 for the potatoes",
          // About times, notes, trips and this machine, but no order that a shortcut knows
          "remind me to stand up every hour", "remind me what we decided about the parser", "how much time is left", "wait 5 minutes and try again",
          "give me the 10 minute version for beginners", "cancel my meeting at 5", "clear the reminders table in the database",
          "write a note to my landlord about the heating", "take a note", "jot down the wifi password is sunflower", "make a note to call Ann", "note buy milk", "note the error in the log", "note that the tests fail", "make a note to the README", "write a note to Ann", "make a note of the time", "save a note that the wifi password is sunflower", "remind me that the bakery shuts at 6", "take notes in the meeting",
          "when does my flight leave", "my flight to Boston got cancelled", "find a train from Berlin to Hamburg", "find flights and a hotel in Rome",
          "the one-way hash is slow", "what's the best deal on a laptop", "is the kitchen clean", "what's the status of my project",
          "show me my github stars", "open the latest issue on my github", "how much memory does chrome use", "why is my computer so slow",
          "which model is faster", "benchmark the parser",
          // German is left to the brain
          "Stell einen Timer auf 10 Minuten", "Erinnere mich um 8 an die Pillen", "Notiz: Milch kaufen", "Flüge von Berlin nach Rom am Freitag",
          "Wie viel RAM habe ich?"}},
    };
    for (const auto &[taker, sentences] : cases) {
        for (const char *sentence : sentences)
            EXPECT_EQ(takerOf(QString::fromUtf8(sentence), platform.clock->now().toLocalTime()), QLatin1String(taker)) << sentence;
    }
}
