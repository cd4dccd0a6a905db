#include "Sessions/Projects/ProjectNames.h"

#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace ProjectNames;

TEST(ProjectNames, knowsWeakNames)
{
    for (const QString &name : {u" "_s, u"Desktop"_s, u".Desktop"_s, u"wren"_s, u" .pi\n"_s})
        EXPECT_TRUE(isWeakProjectName(name, u"/home/wren"_s)) << name.toStdString();
    for (const QString &name : {u"..Desktop"_s, u"claude"_s, u"src"_s})
        EXPECT_FALSE(isWeakProjectName(name, u"/home/wren"_s)) << name.toStdString();
}

TEST(ProjectNames, namesAFolderAfterItsProject)
{
    TestScan desk;
    desk.write(u"code/shop/package.json"_s, "{}");
    desk.write(u"go.mod"_s, "");
    const struct { QString cwd, name; } cases[] = {
        {u"~/code/shop/web/src"_s, u"shop"_s}, {u"~/code/loose"_s, u"loose"_s}, {u"~/Desktop/app/tmp"_s, u"app"_s},
        {u"~/Desktop"_s, u"Desktop"_s}, {u"~"_s, QFileInfo(desk.home).fileName()}, {u"/"_s, u"/"_s}, {u""_s, u"Session"_s},
    };
    for (const auto &[cwd, name] : cases)
        EXPECT_EQ(projectNameFromFolder(cwd, desk.home), name);
}

TEST(ProjectNames, findsTheProjectThatATranscriptSpeaksOf)
{
    TestScan desk;
    const auto nameIn = [&](const QByteArray &text) { return projectNameFromTranscriptPaths(desk.write(u"t"_s, text), desk.home); };
    const struct { QByteArray text; std::optional<QString> name; } cases[] = {
        {"/Users/a/Desktop/zeta/x ~/Projects/beta", u"zeta"_s},
        {"/home/a/repos/zeta /home/a/work/zeta Documents/beta", u"zeta"_s},
        {"Projects/.. Documents/. Desktop/tmp", {}},
        {"MyProjects/a /opt/a/code/b /home//code/c /home/a b/code/d /home/a/xcode/e", {}},
        {"Documents/Projects/shop", u"Projects"_s},
        {"Projects/early " + QByteArray("é").repeated(200'000) + " Projects/late\0\xC3"_ba, u"late"_s},
    };
    for (const auto &[text, name] : cases)
        EXPECT_EQ(nameIn(text), name) << text.left(80).toStdString();

    desk.write(u"repos/beta/README"_s, "");
    EXPECT_EQ(nameIn(cases[0].text), u"beta"_s);
}

TEST(ProjectNames, aMentionDoesNotCutTheFoldersName)
{
    TestScan desk;
    const QString transcript = desk.write(u"t"_s, "Projects/Café am Fluß, Projects/Café am Fluß/a");
    const struct { QString cwd, name; } cases[] = {
        {u"/srv/Projects/Café am Fluß"_s, u"Café am Fluß"_s}, {u"/srv/Caf é/src"_s, u"Caf é"_s},
        {u"/srv/Caf-1"_s, u"Caf"_s}, {u"/srv/Caf"_s, u"Caf"_s}, {u""_s, u"Caf"_s},
    };
    for (const auto &[cwd, name] : cases)
        EXPECT_EQ(desk.context().displayProjectName(cwd, {}, transcript), name);
}

TEST(ProjectNames, readsASummaryBeforeAllElse)
{
    TestScan desk;
    desk.write(u"s/chat_history.jsonl"_s, "Projects/mined");
    const struct { QByteArray summary; QString name; } cases[] = {
        {R"({"info":{"cwd":"/Users/a/shop"},"generated_title":"repo other"})", u"shop"_s},
        {R"({"info":{"cwd":"/"},"session_summary":"The Lantern project"})", u"Lantern"_s},
        {R"({"generated_title":"/ 0123456789\n0123456789 0123456789 0123"})", u"0123456789 0123456789 0123456789 01…"_s},
        {R"({"info":{"cwd":"/Users/a/Desktop"},"generated_title":"Tidy up"})", u"mined"_s},
        {R"({"info":)", u"mined"_s},
    };
    for (const auto &[summary, name] : cases) {
        desk.write(u"s/summary.json"_s, summary);
        EXPECT_EQ(desk.context().displayProjectName(u"/srv/folder"_s, desk.home + u"/s"_s), name);
    }
}
