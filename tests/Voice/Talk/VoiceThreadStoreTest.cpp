#include "Voice/Talk/VoiceThreadStore.h"

#include "Support.h"

#include <QFileInfo>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

struct VoiceThreadStoreTest : testing::Test
{
    QTemporaryDir folder;
    const QString path = folder.filePath(u"new/voice-thread.json"_s);
    const QDateTime start{{2026, 1, 5}, {9, 0}, Qt::UTC};
};

} // namespace

TEST_F(VoiceThreadStoreTest, handsAThreadOverOnceAfterHalfAnHourOfSilence)
{
    VoiceThreadStore store(path, start);
    store.record(u"user"_s, u" Plan the\ngarden "_s, start);
    store.record(u"assistant"_s, u"Beans first."_s, start);
    EXPECT_FALSE(store.rotateIfNeeded(start.addMSecs(1'799'900)));

    const VoiceThreadPolicy::Handoff handoff{u"Plan the garden"_s, VoiceThreadPolicy::Kind::Command,
                                             u"You: Plan the garden\nVessa: Beans first."_s};
    EXPECT_EQ(store.rotateIfNeeded(start.addSecs(1800)), handoff);
    EXPECT_EQ(store.rotateIfNeeded(start.addSecs(1801)), handoff);
    EXPECT_TRUE(store.currentThread().turns.isEmpty());
    EXPECT_EQ(store.takePendingHandoff(), handoff);
    EXPECT_FALSE(store.takePendingHandoff());
}

TEST_F(VoiceThreadStoreTest, keepsTheNewestTurnsOverARelaunchForTheUserAlone)
{
    const QString first(500, u'a');
    VoiceThreadStore::Thread saved;
    {
        VoiceThreadStore store(path, start);
        store.record(u"user"_s, first, start);
        const QString steps = u"Step 9 is the last. "_s.repeated(200).trimmed();
        store.record(u"assistant"_s, steps, start);
        EXPECT_EQ(store.currentThread().turns.last().text, steps);
        EXPECT_LT(VoiceThreadPolicy::handoffNote(store.currentThread().turns).size(), 820);
        for (int turn = 1; turn <= 24; ++turn)
            store.record(turn % 2 ? u"user"_s : u"assistant"_s, QString::number(turn), start);
        saved = store.currentThread();
    }
    EXPECT_EQ(saved.kind, u"conversation"_s);
    EXPECT_EQ(saved.title, first.left(45) + u'…');
    EXPECT_EQ(saved.turns.first().text, u"1"_s);
    EXPECT_EQ(VoiceThreadStore(path, start.addDays(1)).currentThread(), saved);
    EXPECT_FALSE(QFileInfo(path).permissions() & (QFile::ReadGroup | QFile::ReadOther));
}

TEST_F(VoiceThreadStoreTest, remembersThroughEveryRelaunchWhatTheProgramsEndCutOff)
{
    VoiceThreadStore(path, start).record(u"user"_s, u"Plan the garden"_s, start);
    {
        VoiceThreadStore store(path, start);
        store.record(u"user"_s, u"Write the list and the plan"_s, start);
        store.record(u"note"_s, u"your tools did this: OK: wrote list.txt"_s, start);
        store.record(u"note"_s, u"then the chat said: You said No: Write this file?"_s, start.addSecs(2400));
    }
    {
        VoiceThreadStore store(path, start);
        store.record(u"user"_s, u"Hello"_s, start);
        store.record(u"note"_s, u"the user stopped this before it was finished"_s, start);
    }
    const QList<VoiceThreadPolicy::Turn> turns = VoiceThreadStore(path, start).earlierTurns();
    ASSERT_EQ(turns.size(), 8);
    for (const int note : {1, 5})
        EXPECT_EQ(turns[note].text, u"the program ended before this was answered"_s);
}
