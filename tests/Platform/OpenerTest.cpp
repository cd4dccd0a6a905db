#include "Platform/Linux/DesktopOpener.h"

#include "Platform/Files.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

namespace {

/// The desktop's programs are scripts that note their arguments.
struct OpenerTest : testing::Test
{
    OpenerTest()
    {
        for (const QString &program : {home + u"/xdg-open"_s, home + u"/x-terminal-emulator"_s}) {
            EXPECT_TRUE(Files::replace(program, "#!/bin/sh\nprintf '%s|' \"$@\" >>\"${0%/*}/noted\"\n"));
            QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
        }
        qputenv("PATH", home.toUtf8());
    }
    ~OpenerTest() override { qputenv("PATH", searchPath); }

    bool notes(const QString &arguments) const
    {
        return waitUntil([&] { return Files::tail(home + u"/noted"_s, 999) == arguments; });
    }

    TestPlatform platform;
    const QString home = platform.folders.home;
    const QByteArray searchPath = qgetenv("PATH");
    DesktopOpener opener;
};

} // namespace

TEST_F(OpenerTest, refusesWhatNoProgramCouldOpen)
{
    for (const QString &address : {u"x-apple.systempreferences:com.apple.preference.security?Privacy"_s,
                                   u"file:///no/such/file"_s, u"--manual"_s, QString()})
        EXPECT_FALSE(opener.open(QUrl(address))) << address.toStdString();

    EXPECT_TRUE(opener.open(QUrl(u"http://127.0.0.1/a b?c=d&e"_s)));
    EXPECT_TRUE(notes(u"http://127.0.0.1/a%20b?c=d&e|"_s));
}

TEST_F(OpenerTest, aTerminalGetsTheWordsAsTheyAre)
{
    EXPECT_TRUE(opener.runInTerminal(u"/my tools/login"_s, {u"$(id); x"_s}));
    EXPECT_TRUE(notes(u"-e|env|/my tools/login|$(id); x|"_s));
}
