#include "Sessions/Projects/ProjectNames.h"

#include "Platform/Storage/Paths.h"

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
    for (const QString &file : {u"code/shop/package.json"_s, u"code/shop/web/admin/package.json"_s, u"src/github.com/acme/api/.git/HEAD"_s,
                                u"src/github.com/acme/web/.git/HEAD"_s, u"Documents/GitHub/mill/.git/HEAD"_s, u"code/clients/blog/.git/HEAD"_s,
                                u"src/codex/.git/HEAD"_s, u"src/private/.git/HEAD"_s, u"code/Café am Fluß/.git/HEAD"_s, u"go.mod"_s})
        desk.write(file, "");
    const QByteArray repository = "gitdir: " + desk.home.toUtf8() + "/src/github.com/acme/api/.git/worktrees/x\n";
    for (const QString &tree : {u".cursor/worktrees/api/x7k2"_s, u"src/api-hotfix"_s})
        desk.write(tree + u"/.git"_s, repository);
    desk.write(u"code/quay/main/.git"_s, "gitdir: ../.bare/worktrees/main");
    desk.write(u"code/shop/lib/.git"_s, "gitdir: ../.git/modules/lib");
    const struct { QString cwd, name, folder; } cases[] = {
        {u"~/code/shop/web/src"_s, u"shop"_s, u"~/code/shop"_s},
        {u"~/code/shop/web/admin/src"_s, u"admin"_s, u"~/code/shop/web/admin"_s},
        {u"~/code/shop/lib"_s, u"lib"_s, u"~/code/shop/lib"_s},
        {u"~/src/github.com/acme/api"_s, u"api"_s, u"~/src/github.com/acme/api"_s},
        {u"~/src/github.com/acme/web/cmd"_s, u"web"_s, u"~/src/github.com/acme/web"_s},
        {u"~/Documents/GitHub/mill"_s, u"mill"_s, u"~/Documents/GitHub/mill"_s},
        {u"~/code/clients/blog"_s, u"blog"_s, u"~/code/clients/blog"_s},
        {u"~/src/codex/cli"_s, u"codex"_s, u"~/src/codex"_s},
        {u"~/src/private/docs"_s, u"private"_s, u"~/src/private"_s},
        {u"~/code/Café am Fluß/menu"_s, u"Café am Fluß"_s, u"~/code/Café am Fluß"_s},
        {u"~/.cursor/worktrees/api/x7k2/cmd"_s, u"api (x7k2)"_s, u"~/src/github.com/acme/api"_s},
        {u"~/src/api-hotfix"_s, u"api-hotfix"_s, u"~/src/github.com/acme/api"_s},
        {u"~/code/quay/main"_s, u"quay (main)"_s, u"~/code/quay"_s},
        {u"~/lantern"_s, u"lantern"_s, u"~/lantern"_s}, {u"~/Desktop/app/tmp"_s, u"app"_s, u"~/Desktop/app"_s},
        {u"~/Desktop"_s, u"Desktop"_s, u"~/Desktop"_s}, {u"/srv/www"_s, u"www"_s, u"/srv/www"_s},
        {u"~"_s, QFileInfo(desk.home).fileName(), {}}, {u"/"_s, u"/"_s, {}}, {u""_s, u"Session"_s, {}},
    };
    // A session's folder tells its project, whatever its transcript mentions.
    const QString transcript = desk.write(u"t"_s, "~/Documents/spec.pdf /home/a/code/elsewhere /home/a/code/elsewhere");
    for (const auto &[cwd, name, folder] : cases) {
        const Project project = projectOfFolder(cwd, desk.home);
        EXPECT_EQ(project.name, name) << cwd.toStdString();
        EXPECT_EQ(project.folder, Paths::standardized(folder, desk.home)) << cwd.toStdString();
        EXPECT_EQ(desk.context().displayProjectName(cwd, {}, transcript), folder.isEmpty() ? u"elsewhere"_s : name) << cwd.toStdString();
    }
}

TEST(ProjectNames, aFolderOfTheHomeFolderIsNotNamedAfterWhatLiesAboveThat)
{
    EXPECT_EQ(projectOfFolder(u"/srv/people/wren/Desktop"_s, u"/srv/people/wren"_s).name, u"Desktop"_s);
    EXPECT_EQ(projectOfFolder(u"/srv/people/wren/Desktop/tmp"_s, u"/srv/people/wren"_s).name, u"tmp"_s);
}

TEST(ProjectNames, tellsProjectsOfOneNameApart)
{
    const auto named = [](const QStringList &folders) {
        QList<AgentSession> live, history;
        for (const QString &folder : folders)
            (live.isEmpty() ? live : history) << AgentSession{.projectName = folder.section(u'/', -1), .projectFolder = folder};
        tellApart({&live, &history});
        QStringList names;
        for (const AgentSession &card : live + history)
            names << card.projectName;
        return names.join(u' ');
    };
    EXPECT_EQ(named({u"/h/src/acme/api"_s, u"/h/src/acme/api"_s, u"/h/src/acme/web"_s}), u"api api web"_s);
    EXPECT_EQ(named({u"/h/src/acme/api"_s, u"/h/src/quay/Api"_s, u"/h/src/acme/web"_s}), u"api (acme) Api (quay) web"_s);
    EXPECT_EQ(named({u"/h/github.com/acme/api"_s, u"/h/gitlab.com/acme/api"_s}), u"api (github.com) api (gitlab.com)"_s);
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

TEST(ProjectNames, inTheHomeFolderReadsASummaryBeforeAllElse)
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
        EXPECT_EQ(desk.context().displayProjectName(desk.home, desk.home + u"/s"_s), name);
    }
}
