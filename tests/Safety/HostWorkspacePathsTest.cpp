#include "Safety/HostWorkspacePaths.h"

#include "Platform/Storage/UserFolders.h"
#include "TestWorkspace.h"

using namespace Qt::StringLiterals;
using namespace HostWorkspaceTools;

using WorkspacePaths = WorkspaceTest;

TEST_F(WorkspacePaths, resolvesAgainstTheWorkspace)
{
    const std::pair<QString, QString> cases[] = {
        {{}, project},           {u"src/../a.txt"_s, project + "/a.txt"_L1}, {u" ~ "_s, home},
        {u"/tmp//x"_s, u"/tmp/x"_s}, {u"desktop"_s, home + "/Desktop"_L1},       {u"$HOME/a"_s, home + "/a"_L1},
        {u"$HOME"_s, project + "/$HOME"_L1},
    };
    for (const auto &[path, resolved] : cases)
        EXPECT_EQ(resolve(path, u"~/project"_s), resolved);
}

TEST_F(WorkspacePaths, knowsTheUsersFoldersByTheirEnglishNamesToo)
{
    UserFolders::shared().documents = home + "/Dokumente"_L1;
    for (const QString &path : {u"~/Documents/a"_s, home + "/Documents/a"_L1})
        EXPECT_EQ(resolve(path, project), home + "/Dokumente/a"_L1);
    EXPECT_EQ(workspaceFolder(u"Documents"_s), home + "/Dokumente"_L1);
    UserFolders::shared().videos = home + u'/';
    EXPECT_EQ(resolve(u"~/Videos"_s, project), home + "/Videos"_L1);
    prepare(u"mkdir ~/Documents"_s);
    EXPECT_EQ(resolve(u"~/Documents/a"_s, project), home + "/Documents/a"_L1);
}

TEST_F(WorkspacePaths, tellsSecretsFromOtherFiles)
{
    for (const char *path : {"~/.ssh/config", "/System/x", "/proc/1/environ", "~/../../../../../etc/x/y", "/etc/apt", "a\\.AWS\\b",
                             "~/Library/Application Support/Claude/a", "~/.config/gh/hosts.yml", "~/.config/Cursor/a",
                             "~/.local/share/keyrings/login.keyring", "~/.local/share/opencode/a.db", "~/settings/a",
                             "~/data/Brillhaven/a", "tokens.json", "my.envelope", "oauth.yaml", "authors.txt"})
        EXPECT_TRUE(deny(QString::fromUtf8(path))) << path;
    for (const char *path : {"", "/etc2/x", "/etc/hosts", "/proc/meminfo", "~/Library/Application Support/Safari/x", "~/.config/other/.config/gh/x",
                             "authors.md", "README.md", "~/data/other", "tokenizer.py", ".env.example"})
        EXPECT_FALSE(deny(QString::fromUtf8(path))) << path;

    EXPECT_EQ(deny(u"~/.ssh/config"_s), u"blocked path %1/.ssh/config"_s.arg(home));
    EXPECT_EQ(deny(u"~/ID_RSA"_s), u"blocked file id_rsa"_s);
}
