#include "Desktop/Workspace/DesktopVisibility.h"

#include "FakeWindows.h"
#include "TestWorkspace.h"

using namespace Qt::StringLiterals;
using namespace DesktopVisibility;

using DesktopListing = WorkspaceTest;

TEST_F(DesktopListing, listsFoldersFirstAndNothingThatIsSecret)
{
    prepare(uR"(mkdir -p apps/desktop/zoo ~/Desktop; cd apps/desktop; touch .hidden .env; ln -s / root; ln -s .env copy
                truncate -s 1023 apple; truncate -s 1K Banana; truncate -s 1M cherry; cd ~/Desktop; touch $(seq 61))"_s);
    const QString folder = project + "/apps/desktop"_L1;
    EXPECT_EQ(listPath(folder).detail,
              u"Listing %1:\n  %1 — 5 items (showing 5; left out, as they may hold keys or passwords: copy):\n"
              "  📁 root/\n  📁 zoo/\n  · apple  (1023b)\n  · Banana  (1KB)\n  · cherry  (1.0MB)"_s.arg(folder));
    EXPECT_TRUE(listPath(folder, Hidden::Included).detail.contains("6 items"_L1));
    EXPECT_TRUE(call("list_dir", R"({"path": "apps/desktop", "max_entries": 3})").endsWith("zoo/"_L1));
    EXPECT_EQ(call("list_dir", R"({"path": "no"})"), u"FAILED: list_dir — Path not found: %1/no"_s.arg(project));

    EXPECT_TRUE(overview().contains(u"  … +1 more\n  %1 — "_s.arg(home)));
}

TEST_F(DesktopListing, createsFolders)
{
    prepare(u"touch file"_s);
    const struct
    {
        QString path, result;
    } cases[] = {
        {home + "/c/d"_L1, u"OK: create_folder — created: HOME/c/d"_s},
        {home + "/c/d"_L1, u"OK: create_folder — already exists (directory): HOME/c/d"_s},
        {home + "/../x"_L1, u"FAILED: create_folder — invalid name HOME/../x."_s},
        {u".."_s, u"FAILED: create_folder — invalid name ..."_s},
        {u"/"_s, u"FAILED: create_folder — invalid name /."_s},
        {project + "/file"_L1, u"FAILED: create_folder — a file already exists at HOME/project/file"_s},
        {project + "/file/a"_L1, u"FAILED: create_folder — parent is not a directory: HOME/project/file"_s},
    };
    for (const auto &[path, result] : cases)
        EXPECT_EQ(createFolder(path).toolLine().replace(home, u"HOME"_s), result);
    EXPECT_TRUE(QFileInfo(home + "/c/d"_L1).isDir());
}

TEST_F(DesktopListing, createsNoFolderInGitsOwnOrBesideSecrets)
{
    prepare(u"mkdir -p .git ~/.ssh"_s);
    EXPECT_TRUE(createFolder(project + "/src/auth/tokens"_L1).detail.startsWith("created: "_L1));
    EXPECT_EQ(createFolder(project + "/.git/index.lock"_L1).detail, u"only git makes folders in %1/.git"_s.arg(project));
    EXPECT_EQ(createFolder(home + "/.ssh/a/b"_L1).detail, u"blocked path %1/.ssh"_s.arg(home));
}

TEST_F(DesktopListing, groupsWindowsByTheirProgram)
{
    auto &desktop = platform.use<FakeWindows>(platform.windows);
    const auto window = [](WindowId id, int pid, const QString &owner, const QString &title, bool isOnScreen = true) {
        return DesktopWindow{.id = id, .ownerPid = pid, .ownerName = owner, .title = title, .isOnScreen = isOnScreen};
    };
    desktop.windows = {window(1, 7, u"Editor"_s, u"a.cpp"_s), window(2, 8, u"Browser"_s, u"minimised"_s, false),
                       window(3, 7, u"Editor"_s, u"b.cpp"_s), window(4, 9, u"Viewer"_s, u"c.png"_s)};
    desktop.windows.last().isDialog = true;
    desktop.windows.last().title.clear();
    desktop.activeWindow = 3;
    EXPECT_EQ(openWindowsReport(2, 1).last(5).join(u'\n'),
              u"  • Browser  (no window titles)\n"
              "  • Editor [frontmost]\n      – a.cpp\n      … +1 more windows\n  … +1 more apps"_s);
    EXPECT_EQ(openWindowsReport(3, 1).last(2).join(u'\n'), u"  • Viewer\n      – (dialog without a title)"_s);
}
