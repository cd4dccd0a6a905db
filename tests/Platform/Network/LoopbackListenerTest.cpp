#include "Platform/Network/LoopbackListener.h"

#include "Platform/Network/LoopbackConnection.h"

#include "LoopbackCaller.h"
#include "Support.h"

#include <list>

using namespace std::chrono_literals;

namespace {

/// Holds each connection that has sent a whole line.
struct LoopbackListenerTest : testing::Test
{
    LoopbackListenerTest()
    {
        QObject::connect(&listener, &LoopbackListener::connected, [this](LoopbackConnection *connection) {
            ++accepted;
            QObject::connect(connection, &LoopbackConnection::received, [this, connection](const QByteArray &bytes) {
                if (!bytes.endsWith('\n'))
                    return;
                connection->holdForAnswer();
                held << connection;
            });
        });
    }

    qsizetype open() const { return listener.findChildren<LoopbackConnection *>().size(); }

    LoopbackListener listener;
    const quint16 port = *listener.listen(0);
    int accepted = 0;
    QList<QPointer<LoopbackConnection>> held;
};

} // namespace

TEST_F(LoopbackListenerTest, aLateAnswerReachesACallerThatHasEndedItsSideWhileDawdlersAreDropped)
{
    listener.timeToAsk = 2s;
    LoopbackCaller patient(port), dawdler(port);
    patient.send("question\n");
    dawdler.send("ques");
    ASSERT_TRUE(waitUntil([this] { return held.size() == 1 && accepted == 2; }));
    patient.send("again\n").endSending();
    ASSERT_TRUE(waitUntil([this] { return open() == 1; }));

    ASSERT_EQ(held.size(), 1);
    ASSERT_TRUE(held[0]);
    held[0]->answerAndClose("answer");
    ASSERT_TRUE(waitUntil([this] { return open() == 0; }));
    EXPECT_EQ(patient.answer(), QByteArray("answer"));
}

TEST_F(LoopbackListenerTest, aCrowdOfSilentCallersDisplacesOnlyItself)
{
    LoopbackCaller patient(port);
    patient.send("question\n");
    ASSERT_TRUE(waitUntil([this] { return held.size() == 1; }));
    std::list<LoopbackCaller> silent;
    for (int number = 0; number < 400; ++number)
        silent.emplace_back(port);
    LoopbackCaller newcomer(port);
    newcomer.send("question\n");
    ASSERT_TRUE(waitUntil([this] { return held.size() == 2; }));

    EXPECT_EQ(open(), LoopbackListener::mostConnections);
    ASSERT_TRUE(held[0]);
    held[0]->answerAndClose("answer");
    EXPECT_EQ(patient.answer(), QByteArray("answer"));
}
