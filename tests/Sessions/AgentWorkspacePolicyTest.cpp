#include "Sessions/AgentWorkspacePolicy.h"

#include "TestCards.h"
#include "TestPlatform.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace AgentWorkspacePolicy;
using TestCards::ago;

TEST(AgentWorkspacePolicy, findsTheFolderThatIsNamed)
{
    const TestPlatform platform;
    const QString home = platform.folders.home;
    for (const char *folder : {"Desktop", "Developer/acme-api", "code/.hidden", "elsewhere/lantern", "elsewhere/harbor"})
        QDir(home).mkpath(QLatin1String(folder));
    const auto card = [&](const QString &folder, std::chrono::seconds age) {
        return AgentSession{.source = u"claude"_s, .cwd = home + u'/' + folder, .projectName = folder.section(u'/', -1), .lastActivity = ago(age)};
    };
    const QList<AgentSession> cards{card(u"elsewhere/lantern"_s, 9s), card(u"elsewhere/harbor"_s, 5s), card(u"gone/lantern"_s, 1s), card(u"Desktop"_s, 0s)};

    const std::pair<QString, QString> cases[] = {
        {u"continue in ~/Developer/acme-api, please"_s, u"/Developer/acme-api"_s},
        {u"see `~/Developer/gone/x.txt`"_s, u"/Developer"_s},
        {u"look at ~/Desktop"_s, u"/Desktop"_s},
        {u"~/Desktop/gone and ~/gone"_s, {}},
        {u"x~/Developer"_s, {}},
        {u"lantern or harbor"_s, u"/elsewhere/harbor"_s},
        {u"Lantern"_s, u"/elsewhere/lantern"_s},
        {u"the acme api"_s, u"/Developer/acme-api"_s},
        {u"acme, or .hidden"_s, {}},
        {u" "_s, {}},
    };
    for (const auto &[text, folder] : cases)
        EXPECT_EQ(resolveWorkspacePathBlocking({text}, cards, home).value_or(home), home + folder) << text.toStdString();

    EXPECT_EQ(inferCwd(u"tidy HARBOR"_s, cards), home + u"/elsewhere/harbor"_s);
    EXPECT_EQ(inferCwd({}, cards.first(2) << AgentSession{.source = u"t3"_s, .cwd = u"/t3"_s, .lastActivity = ago(0s)}), home + u"/elsewhere/harbor"_s);
}

TEST(AgentWorkspacePolicy, tellsKindsOfRequestApart)
{
    const struct { QString text; bool opensOnly, switches; } cases[] = {
        {u"Open this folder in Claude"_s, true, false},
        {u"open the project in claude and fix the tests"_s, false, false},
        {u"open the project"_s, false, false},
        {u"set the working directory to ~/src/x"_s, false, true},
        {u"Open the harbor folder in Codex and set it as the working directory."_s, true, false},
        {u"open a new claude in ~/code/x"_s, true, false},
        {u"The runner must set the working directory to build before it calls make"_s, false, false},
        {u"Find out why the session list stays empty when I open the project page"_s, false, false},
        {u"Open the project settings page in Claude"_s, false, false},
        {u"start the project in the terminal"_s, false, false},
    };
    for (const auto &[text, opensOnly, switches] : cases) {
        EXPECT_EQ(std::tuple(looksLikeOpenFolderInAgentOnly(text), looksLikeWorkspaceSwitchRequest(text)),
                  std::tuple(opensOnly, switches)) << text.toStdString();
    }
}
