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
    for (const char *folder : {"Desktop", "Developer/acme-api"})
        QDir(home).mkpath(QLatin1String(folder));
    ASSERT_TRUE(QFile(home + "/Developer/acme-api/plan.txt"_L1).open(QFile::WriteOnly));
    const auto card = [&](const QString &folder, std::chrono::seconds age) {
        return AgentSession{.source = u"claude"_s, .cwd = home + u'/' + folder, .projectName = folder.section(u'/', -1), .lastActivity = ago(age)};
    };
    const QList<AgentSession> cards{card(u"elsewhere/lantern"_s, 9s), card(u"elsewhere/harbor"_s, 5s)};

    const std::pair<QString, QString> cases[] = {
        {u"continue in ~/Developer/acme-api, please"_s, u"/Developer/acme-api"_s},
        {u"see `~/Developer/acme-api/plan.txt`"_s, u"/Developer/acme-api"_s},
        {u"a new one in ~/Developer/gone"_s, {}},
        {u"look at ~/Desktop"_s, u"/Desktop"_s},
        {u"~/Desktop/gone and ~/gone"_s, {}},
        {u"x~/Developer"_s, {}},
        {u" "_s, {}},
    };
    for (const auto &[text, folder] : cases)
        EXPECT_EQ(firstExistingDirectory(text, home).value_or(home), home + folder) << text.toStdString();

    EXPECT_EQ(inferCwd(u"tidy HARBOR"_s, cards), home + u"/elsewhere/harbor"_s);
    EXPECT_EQ(inferCwd({}, QList(cards) << AgentSession{.source = u"t3"_s, .cwd = u"/t3"_s, .lastActivity = ago(0s)}), home + u"/elsewhere/harbor"_s);
}
