#include "Hands/HandsRuntime.h"

#include "Hands/Skills/NoteWriteSkill.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/SystemVoice.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/UserFolders.h"
#include "Settings/ToolSettings.h"

#include "FakeOpener.h"
#include "TestPlatform.h"

#include <QDir>

using namespace Qt::StringLiterals;
using Status = SkillReceipt::Status;

struct Skills : testing::Test
{
    SkillReceipt run(const char *request, const QList<SkillContext::Project> &projects = {})
    {
        return wait(HandsRuntime::shared().execute({QString::fromUtf8(request), projects}));
    }
    void git(const char *words)
    {
        QDir().mkpath(repository);
        ASSERT_TRUE(ChildProcess::runBlocking({u"/usr/bin/git"_s, QString::fromUtf8(words).split(u' '), repository}));
    }

    TestPlatform platform;
    const QString repository = UserFolders::shared().desktop + "/ledger"_L1;
};

TEST_F(Skills, takeOnlyTheirOwnRequests)
{
    const struct { const char *request, *skill; } cases[] = {
        {"show the ledger on my github", "skill.github.open"},
        {"open React on GitHub", ""},
        {"how fast is whisper", "skill.stt.benchmark"},
        {"compare Parakeet with Whisper", "skill.stt.benchmark"},
        {"research how fast whisper is", ""},
        {"compare whisper engines", ""},
        {"Window: whisper benchmark\nUser: hello", ""},
        {"note: git status is slow", "skill.note.write"},
        {"make a note of this session", ""},
        {"add a note about the new flag to the README", ""},
        {"is git dirty?", "skill.repo.status"},
        {"clean up the digits", ""},
        {"tell me the git status", "skill.repo.status"},
        {"Tell the Codex in lantern to commit what is uncommitted", ""},
        {"can you have Claude look at the git status", ""},
        {"make a note that Claude's key ends in June", ""},
        {"jot down what we decided", ""},
        {"create a note called Groceries and add milk", ""},
        {"take a note titled Standup with two bullets: fixed login, lunch", ""},
        {"note: should we move? Ask Tom.", "skill.note.write"},
        {"https://github.com/farm/ledger", "skill.github.open"},
        {"fix the tests of https://github.com/farm/ledger", ""},
        {"open https://github.com/farm/ledger/pull/7", ""},
        {"open an issue on github", ""},
        {"is OpenSSL on GitHub?", ""},
        {"open a new notebook", ""},
        {"reduce the latency of the transcription", ""},
    };
    for (const auto &[request, id] : cases) {
        const HandsSkill *skill = HandsRuntime::shared().match({QString::fromUtf8(request), {{u"ledger"_s, repository}}});
        EXPECT_EQ(skill ? skill->id() : QString(), QString::fromUtf8(id)) << request;
    }
    EXPECT_FALSE(HandsRuntime::shared().match({u"git status"_s})); // of what, a brain may know
    EXPECT_EQ(wait(HandsRuntime::shared().execute({.command = u"git status"_s, .hasBrain = false})).speak, u"I know of no project yet."_s);
}

TEST_F(Skills, aNoteHasATitleAndPerhapsABody)
{
    const QString longBody(80, u'x');
    const struct { QString request, title, body; } cases[] = {
        {u"Create a note CALLED \"Ship plan\""_s, u"Ship plan"_s, {}},
        {u"note titled İİ Beans: May - early"_s, u"İİ Beans"_s, u"May - early"_s},
        {u"jot down: v1.2 is out!"_s, u"v1.2 is out!"_s, {}},
        {u"note: -5 degrees at night, the desk is 6'2\""_s, u"-5 degrees at night, the desk is 6'2\""_s, {}},
        {u"note: Shopping\n- milk\n- eggs"_s, u"Shopping"_s, u"- milk\n- eggs"_s},
        {u"note: curl -H 'Accept: text/html' localhost - works"_s, u"curl -H 'Accept: text/html' localhost - works"_s, {}},
        {u"note: const x = { a: 1 }"_s, u"const x = { a: 1 }"_s, {}}, {u"note: Ann's list: milk - the oat one"_s, u"Ann's list"_s, u"milk - the oat one"_s},
        {u"note: dentist 10:30 - 11:00"_s, u"dentist 10:30 - 11:00"_s, {}},
        {"note: The printer is 192.168.1.20. "_L1 + longBody, u"The printer is 192.168.1.20"_s, longBody},
        {u"please make a note: buy milk"_s, u"buy milk"_s, {}}, {u"make a note to call Ann"_s, {}, {}}, {u"note buy milk"_s, {}, {}}, {u"notes: list them"_s, {}, {}}, {u"create a note"_s, {}, {}},
        {"note: Sow. "_L1 + longBody, u"Sow"_s, longBody},
    };
    for (const auto &[request, title, body] : cases) {
        EXPECT_EQ(NoteWriteSkill::parseNote(request).value_or(NoteWriteSkill::Note()).title, title);
        EXPECT_EQ(NoteWriteSkill::parseNote(request).value_or(NoteWriteSkill::Note()).body, body);
    }
}

TEST_F(Skills, tellTheStatusOfARepositoryAndOpenItsPage)
{
    EXPECT_EQ(run("git status", {{u"ledger"_s, repository}}).speak, u"Git status failed."_s);
    git("init -q");
    EXPECT_EQ(run("git status", {{u"ledger"_s, repository}}).speak, u"Working tree looks clean."_s);
    ASSERT_TRUE(Files::replace(repository + "/a.txt"_L1, "a"));
    git("config core.fsmonitor >ran");
    EXPECT_EQ(run("git status", {{u"ledger"_s, repository}}).speak, u"Git status: 1 changed path(s)."_s);
    EXPECT_FALSE(QFile::exists(repository + "/ran"_L1));

    auto &opener = platform.use<FakeOpener>(platform.opener);
    EXPECT_EQ(run("open the ledger on github", {{u"ledger"_s, repository}}).speak,
              u"Opened https://github.com in your browser. It isn't known where ledger is on GitHub."_s);
    BrillhavenSettings::githubLogin.set(u"ann"_s);
    git("remote add origin git@github.com:farm/Ledger.git");
    EXPECT_EQ(run("open the ledger on github", SkillContext::projectsOnDesktop()).speak, u"Opened https://github.com/farm/Ledger in your browser."_s);
    opener.succeeds = false;
    EXPECT_EQ(run("show my github").speak, u"Couldn't open https://github.com/ann."_s);
}

TEST_F(Skills, theRaceNeedsAVoiceAndLeavesNoFile)
{
    struct Humming : SystemVoice
    {
        QByteArray synthesize(const QString &, Gender) override { return QByteArray(4800, 'x'); }
    };
    EXPECT_EQ(run("benchmark whisper").status, Status::Failed);
    platform.use<Humming>(platform.systemVoice);
    const SkillReceipt receipt = run("benchmark whisper");
    EXPECT_EQ(receipt.status, Status::Partial);
    EXPECT_TRUE(receipt.chat.contains(u"| Press-to-Type whisper.cpp | — | no | unavailable |"_s));
    EXPECT_TRUE(QDir(platform.folders.temporary).isEmpty());
}
