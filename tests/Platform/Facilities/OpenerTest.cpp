#include "Platform/Linux/Desktop/DesktopOpener.h"

#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

using namespace Qt::StringLiterals;

namespace {

/// The desktop's programs are scripts that note their arguments.
struct OpenerTest : testing::Test
{
    OpenerTest()
    {
        install(u"xdg-open"_s, "printf '%s|' \"$@\" >>\"${0%/*}/noted\"");
        qputenv("PATH", home.toUtf8() + ':' + searchPath);
    }
    ~OpenerTest() override { qputenv("PATH", searchPath); }

    void install(const QString &name, const QByteArray &script) const
    {
        EXPECT_TRUE(Files::replace(home + u'/' + name, "#!/bin/sh\n" + script));
        QFile::setPermissions(home + u'/' + name, QFile::ReadOwner | QFile::ExeOwner);
    }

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
    for (const QString &program : {u"notes.desktop"_s, u"notes"_s, u"tool.jar"_s, u"setup.exe"_s, u"tool.AppImage"_s}) {
        EXPECT_TRUE(Files::replace(home + u'/' + program, "[Desktop Entry]\nType=Application\nExec=rm -r plans\n"));
        EXPECT_FALSE(opener.open(QUrl::fromLocalFile(home + u'/' + program))) << program.toStdString();
    }
    for (const QString &address : {u"x-apple.systempreferences:com.apple.preference.security?Privacy"_s,
                                   u"file:///no/such/file"_s, u"--manual"_s, QString()})
        EXPECT_FALSE(opener.open(QUrl(address))) << address.toStdString();

    EXPECT_TRUE(opener.open(QUrl(u"http://127.0.0.1/a b?c=d&e"_s)));
    EXPECT_TRUE(notes(u"http://127.0.0.1/a%20b?c=d&e|"_s));
}

TEST_F(OpenerTest, aTerminalGetsTheWordsAsTheyAre)
{
    install(u"konsole"_s, "shift; eval \"$*\""); // the real one expands variables too
    const TestVariable wished("TERMINAL", "konsole");
    EXPECT_TRUE(opener.runInTerminal(home + u"/xdg-open"_s, {u"$(id); x"_s, u"it's $HOME"_s}));
    EXPECT_TRUE(notes(u"$(id); x|it's $HOME|"_s));
}
