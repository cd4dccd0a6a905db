#include "Platform/Children/ChildProcess.h"
#include "Settings/ToolSettings.h"

#include "FakeOpener.h"
#include "TurnStage.h"

using namespace Qt::StringLiterals;

namespace {

/// What a developer says in a day, and what comes of it: the beginning of the reply's line that tells it, or none if it
/// is the brain's. Timers are set and cancelled in this order.
constexpr struct
{
    const char *said, *outcome = nullptr;
} sentences[] = {
    {"git status", "harbour status"}, {"Git status, please!", "harbour status"}, {"ok git status thanks", "harbour status"},
    {"hey Vessa, can you show me the git status?", "harbour status"}, {"what's dirty"}, {"is it clean?"},
    {"run git status in lantern", "lantern status"}, {"what's uncommitted in the lantern repo", "lantern status"},
    {"do I have uncommitted changes?"}, {"could you check the repo status real quick", "harbour status"},
    {"what's the status of my repo", "harbour status"}, {"show me my uncommitted work"}, {"are there any uncommitted changes in lantern?", "lantern status"},
    {"commit my uncommitted work in lantern"}, {"why is my git status so slow on a huge repo"}, {"clean up the working tree"}, {"what is git status"},
    {"explain git status to me"}, {"how do I see uncommitted changes without git status"}, {"stash the uncommitted changes and switch to main"},
    {"write a script that prints the git status of every repo"}, {"git status in prod shows a detached head, what now"},
    {"fix the project status badge in the readme"}, {"what's dirty checking in angular"}, {"please discard everything uncommitted, thanks"},
    {"add git status to my shell prompt"},

    {"create a note called Ship plan", "Note not saved"}, {"note: buy milk", "Note not saved"},
    {"please make a note: rotate the staging keys", "Note not saved"}, {"jot down v1.2 is out"},
    {"Make a note that the demo is on Friday"}, {"take a note - ask Ann about the invoice"},
    {"note to self: renew the certificate", "Note not saved"}, {"new note"},
    {"Can you write a note titled Standup - ship the panes", "Note not saved"}, {"add a note to call the landlord, thanks!"},
    {"how do I write a note in obsidian"}, {"add a note field to the contact form"}, {"write a note to Bob"}, {"remind me to write a note to Bob"},
    {"Write a thank you note to Anna"}, {"add a note to the README that Node 20 is required"}, {"note that the tests need redis, then run them again"},
    {"make a note of your last answer"}, {"jot down the main points of this page"}, {"create a note component in React"}, {"what's a release note"},
    {"note the difference between map and flatMap"}, {"make a note: buy milk, and remind me tomorrow"}, {"note: call the bank. Remind me at 5 to do it"}, {"note: call the bank; remind me at 5"},
    {"create a note called Release and put the last five commits into it"}, {"make a note: call Ann and Bob", "Note not saved"},
    {"create a note called Groceries and add milk"}, {"make a note titled Ideas with my last three prompts"},

    {"open lantern on GitHub", "https://github.com/farm/lamp"}, {"pull up the lantern repo on my github please", "https://github.com/farm/lamp"},
    {"show my github", "https://github.com** in"}, {"https://github.com/farm/ledger", "https://github.com/farm/ledger"},
    {"could you open github.com/farm/ledger", "https://github.com/farm/ledger"}, {"bring up the lantern github page", "https://github.com/farm/lamp"},
    {"show me how to use github actions"}, {"open an issue on github"}, {"open a pull request for lantern on github"}, {"is OpenSSL on GitHub?"},
    {"show the failing github workflow"}, {"what is github copilot"}, {"fix the tests of https://github.com/farm/ledger"}, {"show me the latest release on github"},

    {"how fast is whisper?", "Sample WAV failed"}, {"benchmark the speech to text engines", "Sample WAV failed"}, {"compare Parakeet with Whisper", "Sample WAV failed"},
    {"which is faster, whisper or parakeet", "Sample WAV failed"}, {"run a dictation benchmark please", "Sample WAV failed"},
    {"write tests for the speech to text latency code"}, {"reduce the latency of the transcription"}, {"why is whisper so slow on my laptop"},
    {"add a benchmark for the dictation module"}, {"how fast is whisper compared to the cloud"}, {"what does whisper do with silence"},

    {"find me a flight to Denver", "Building your trip search"}, {"nonstop flights from Boston to Seattle, two people", "Building your trip search"},
    {"I want to fly to Lagos", "Building your trip search"}, {"what's the cheapest flight from Chicago to Miami on March 3", "Building your trip search"},
    {"hey, can you look for flights to Berlin next week?", "Building your trip search"}, {"round trip to Denver for two adults", "Building your trip search"},
    {"The flight page is broken"}, {"search my mail for the flight confirmation"}, {"rename Flight to Trip in the models"}, {"why do flights to Denver return a 500"},
    {"when is my flight to Denver"}, {"cancel in-flight requests when the page closes"}, {"write a parser for airline codes"}, {"my flight to Boston got cancelled"},
    {"which airlines are the best"}, {"fly to the top of the file"},

    {"set a timer for 10 minutes", "· 10 minutes"}, {"can you set a pasta timer for 8 minutes? thanks", "· 8 minutes"}, {"timer 1h30m", "· 90 minutes"},
    {"start a pomodoro", "· 25 minutes"}, {"set a timer for 2,5 hours", "· 150 minutes"}, {"set a timer for 1 hour 30", "· 90 minutes"}, {"5 minute timer pls", "· 5 minutes"},
    {"I need a timer for half an hour", "· 30 minutes"}, {"remind me in 10 minutes to stretch", "· stretch · "}, {"remind me tomorrow morning to water the plants", "· water the plants · tomorrow at 09:00"}, {"remind me to call the team in half an hour", "· call the team · "},
    {"in 20 minutes, remind me to check the deploy", "· check the deploy · "}, {"remind me in 5 minutes to say thanks", "· say thanks · "},
    {"Vessa, remind me to push the branch in 15 minutes, please.", "· push the branch · "}, {"remind me in 3 days to pay the rent", "· pay the rent · on "},
    {"set a reminder to cancel Netflix in an hour", "· cancel Netflix · "}, {"list my timers", "• pasta · "}, {"what reminders do I have?", "• call the team · "},
    {"stop the timer", "None is cancelled yet"}, {"cancel the pasta timer", "Cancelled 1 item(s)"}, {"cancel the 5 minute timer", "Cancelled 1 item(s)"}, {"please cancel the reminder to call the team", "Cancelled 1 item(s)"},
    {"clear all timers and reminders", "Cancelled 13 item(s)"},
    {"the poll timer fires every 5 seconds, fix it"}, {"set the poll timer to 5 seconds"}, {"clear the timer in that hook"}, {"why does the timer reset after 10 minutes"},
    {"how do I set a timer in javascript"}, {"set a timer for 5 minutes and another for 10 minutes"}, {"add a countdown of 10 minutes to the landing page"},
    {"stop the heartbeat timer"}, {"remind me what changed in the last 24 hours"}, {"remind me to stretch"}, {"remind me every 5 minutes to stretch"},
    {"remind me to pay next week at 9"}, {"remind me to pay the rent on February first at ten"}, {"remind me to call Ann at the end of the month at 3pm"}, {"add a button that says remind me in 10 minutes"}, {"send a reminder email after 2 hours"}, {"remind users in 5 minutes"},
    {"what timers does the scheduler start"}, {"set a timer for 10 minutes for the rice and tell Claude to go on"},

    {"how much RAM do I have", "Host profile cached"}, {"what are my system specs?", "Host profile cached"}, {"what chip is this", "Host profile cached"},
    {"hey, what's my ram", "Host profile cached"}, {"what are my sessions doing?", ""}, {"list my sessions please", ""}, {"which agents are waiting for me", ""},
    {"summarize this"}, {"show full details"}, {"could you walk me through this?"}, {"give me a quick summary please"}, {"can you expand this?"},
    {"how much RAM does a JVM need"}, {"show me the specs"}, {"what's my MAC address"}, {"how much memory is left on this machine"}, {"which chip should I buy for local models"},
    {"list active sessions in postgres"}, {"how do I list the open sessions"}, {"summarize this file: notes.txt"}, {"walk me through a rebase"},
    {"how do I verify the results"}, {"expand the macro"}, {"what are the key points of RAII"}, {"What time is it in Rome? Thank you."},
};

} // namespace

TEST(Shortcuts, takeWhatIsMeantForThemAndLeaveTheRestToTheBrain)
{
    TurnStage stage;
    stage.platform.use<FakeOpener>(stage.platform.opener);
    QList<AgentSession> sessions;
    for (const QString &project : {u"harbour"_s, u"lantern"_s}) {
        const QString folder = stage.workspace + u'/' + project;
        QDir().mkpath(folder);
        ASSERT_TRUE(ChildProcess::runBlocking({u"/usr/bin/git"_s, {u"init"_s, u"-q"_s}, folder}));
        sessions << AgentSession{.id = "claude:"_L1 + project, .source = u"claude"_s, .cwd = folder, .projectName = project,
                                 .lastActivity = stage.platform.clock->now().addSecs(-sessions.size())};
    }
    ASSERT_TRUE(ChildProcess::runBlocking({u"/usr/bin/git"_s, {u"remote"_s, u"add"_s, u"origin"_s, u"git@github.com:farm/lamp.git"_s}, sessions[1].cwd}));
    stage.app->sessions()->setIsLoadingSessionHistory(true); // no scan replaces the cards
    stage.script({Brain::says("From the brain.")});

    for (const auto &[said, outcome] : sentences) {
        stage.app->sessions()->setAgentSessions(sessions);
        stage.chat().publishChat({});
        const qsizetype asked = stage.server->requests().size();
        const QString reply = stage.ask(said);
        EXPECT_EQ(stage.server->requests().size() > asked, !outcome) << said << "\n" << reply.toStdString();
        if (outcome)
            EXPECT_TRUE(reply.contains(QString::fromUtf8(outcome))) << said << "\n" << reply.toStdString();
        else
            EXPECT_TRUE(stage.server->requests().value(asked).body.contains(said)) << said;
    }
    EXPECT_EQ(stage.ask("Remind me in five minutes to call Ben.\nYours, Ann"), u"From the brain."_s) << "it may be her mail";
    EXPECT_NE(stage.ask("note: milk\nbread"), u"From the brain."_s);
}
