#include "Sessions/Discovery/VelmoraBotTagger.h"

#include "FakeApplications.h"
#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(VelmoraBotTagger, marksWhatTheApplicationStartedAndRemembersIt)
{
    TestScan desk;
    desk.platform.applications = std::make_unique<FakeApplications>();
    const auto process = [](const QString &path, int parent, quint64 start) {
        return FakeProcesses::Process{.executable = path, .status = {.parent = parent, .startTicks = start}};
    };
    desk.processes.running = {{10, process(u"/opt/bot/main"_s, 1, 5)}, {11, process(u"/usr/bin/sh"_s, 10, 6)},
                              {12, process(u"/x/codex"_s, 11, 7)},     {13, process(desk.home + u"/.velmora/pi"_s, 1, 7)},
                              {14, process(u"/x/codex"_s, 10, 2)},     {15, process(u"/opt/bottle/codex"_s, 1, 7)}};
    QList<AgentSession> cards{{.id = u"child"_s, .parentSessionId = u"12"_s},
                              {.id = u"foreign"_s, .cliPid = 11, .hostAppBundleID = u"other"_s}};
    for (const int pid : {10, 12, 13, 14, 15})
        cards << AgentSession{.id = QString::number(pid), .cliPid = pid};
    VelmoraBotTagger tagger;
    const auto taggedAfter = [&](Clock::Duration time) {
        desk.platform.time().advance(time);
        QStringList ids;
        for (const AgentSession &card : tagger.tagVelmoraBotOwnership(cards, desk.context()))
            ids << (card.isVelmoraBotActivity() ? QStringList{card.id} : QStringList());
        return ids.join(u' ');
    };
    EXPECT_EQ(taggedAfter(0s), u""_s);

    static_cast<FakeApplications &>(*desk.platform.applications).places[u"com.zuredadev.sand"_s] = u"/opt/bot"_s;
    EXPECT_EQ(taggedAfter(59s), u""_s);
    EXPECT_EQ(taggedAfter(1s), u"child 12 13"_s);

    cards = {{.id = u"12"_s}};
    EXPECT_EQ(taggedAfter(1199s), u"12"_s);
    EXPECT_EQ(taggedAfter(1s), u""_s);
}
