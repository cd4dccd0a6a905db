#include "Agent/Tools/NamedPath.h"

#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestWorkspace.h"

using namespace Qt::StringLiterals;

TEST_F(WorkspaceTest, whatIsNamedLiesWhereTheUserHasIt)
{
    prepare(uR"(cd ~; mkdir -p Projects/harbour/docs Projects/harbour/.git Projects/lantern/src Projects/lantern/documents Projects/map-server/.git Projects/shopping clients/mint
                mkdir -p Desktop/mint Desktop/Shopping Documents/Taxes Projects/drafts src scripts .codex/worktrees/1/ferry Projects/ferry/.git
                touch Projects/harbour/README.md Desktop/Shopping/list.md Desktop/todo.md Documents/Taxes/2025.md)"_s);
    GeneratedHome agents(home);
    for (int number = 0; const char *folder : {"/.codex/worktrees/1/ferry", "/clients/mint", "/Projects/shopping", "/Projects/lantern"}) {
        agents.add({.tool = MadeUpSession::Tool::ClaudeCode, .id = u"0000000%1-0000-4000-8000-000000000000"_s.arg(number++),
                    .folder = home + QString::fromUtf8(folder), .lastActive = platform.clock->now()});
    }
    const struct { const char *path, *fromLantern, *fromDesktop = nullptr; } cases[] = {
        // bare
        {"notes.md", "Projects/lantern/notes.md", "Desktop/notes.md"},
        {"todo.md", "Projects/lantern/todo.md", "Desktop/todo.md"},
        {"harbour", "Projects/harbour"},
        {"Map server", "Projects/map-server"},
        {"mint", "clients/mint"},
        {"Desktop", "Desktop"},
        {"downloads", "Projects/lantern/downloads", "Desktop/downloads"},
        // with their project
        {"harbour/README.md", "Projects/harbour/README.md"},
        {"Harbour/notes.md", "Projects/harbour/notes.md"},
        {"harbour/ideas.md", "Projects/harbour/ideas.md"},
        {"harbour/docs/new/a.md", "Projects/harbour/docs/new/a.md"},
        {"MapServer/a.md", "Projects/map-server/a.md"},
        {"mint/notes.md", "clients/mint/notes.md"},
        {"ferry/notes.md", "Projects/ferry/notes.md"},
        {"lantern/src/a.c", "Projects/lantern/src/a.c"},
        // with the folder of their project
        {"Projects/harbour/ideas.md", "Projects/harbour/ideas.md"},
        {"projects/harbour/ideas.md", "Projects/harbour/ideas.md"},
        {"Projects/new/README.md", "Projects/new/README.md"},
        {"Documents/trip.md", "Documents/trip.md"},
        {"Downloads/a.md", "Downloads/a.md"}, // which isn't there yet
        {"Shopping/list.md", "Projects/shopping/list.md", "Desktop/Shopping/list.md"},
        {"Shopping/new.md", "Projects/shopping/new.md", "Desktop/Shopping/new.md"},
        // in a folder that is no project
        {"Taxes/2026.md", "Projects/lantern/Taxes/2026.md", "Documents/Taxes/2026.md"},
        {"taxes/2025.md", "Projects/lantern/taxes/2025.md", "Documents/Taxes/2025.md"},
        {"drafts/a.md", "Projects/lantern/drafts/a.md", "Projects/drafts/a.md"},
        // of the project at work
        {"src/a.c", "Projects/lantern/src/a.c", "src/a.c"},
        {"scripts/a.sh", "Projects/lantern/scripts/a.sh", "scripts/a.sh"},
        {".vscode/a.json", "Projects/lantern/.vscode/a.json", "Desktop/.vscode/a.json"},
        {"new/a.md", "Projects/lantern/new/a.md", "Desktop/new/a.md"},
        {"../harbour/a.md", "Projects/harbour/a.md", "harbour/a.md"},
        // whole
        {"~/notes.md", "notes.md"},
        {"~/Projects/harbour/ideas.md", "Projects/harbour/ideas.md"},
        {"~/harbour/ideas.md", "harbour/ideas.md"},
        {"$HOME/Desktop/mint/notes.md", "Desktop/mint/notes.md"},
        {"/home/no-such-user/Desktop/a.md", "Desktop/a.md"},
        {"/Users/me/Desktop", "Desktop"},
    };
    for (const auto &[path, fromLantern, fromDesktop] : cases) {
        EXPECT_EQ(NamedPath::find(QString::fromUtf8(path), home + "/Projects/lantern"_L1), home + u'/' + QString::fromUtf8(fromLantern));
        EXPECT_EQ(NamedPath::find(QString::fromUtf8(path), home + "/Desktop"_L1), home + u'/' + QString::fromUtf8(fromDesktop ? fromDesktop : fromLantern));
    }
    EXPECT_EQ(NamedPath::find(u"/tmp/x"_s, home), u"/tmp/x"_s);
    EXPECT_EQ(NamedPath::elsewhere(u"taxes/2025.md"_s, home + "/Projects/lantern"_L1), home + "/Documents/Taxes/2025.md"_L1);
    EXPECT_EQ(NamedPath::elsewhere(u"harbour/README.md"_s, home + "/Projects/lantern"_L1), std::nullopt);
    // A new file of the package that is named like its project doesn't replace the project's own.
    const QString ferry = home + "/Projects/ferry"_L1;
    prepare(u"cd ~/Projects/ferry; mkdir ferry; touch main.py ~/Projects/map-server/map-server"_s);
    EXPECT_EQ(NamedPath::find(u"ferry/main.py"_s, ferry), ferry + "/ferry/main.py"_L1);
    const QString server = home + "/Projects/map-server"_L1; // with a program of its name
    EXPECT_EQ(NamedPath::find(u"map-server/new.go"_s, server), server + "/new.go"_L1);
    for (const char *name : {"desktop", "Desktop"})
        EXPECT_EQ(NamedPath::within(server, QString::fromUtf8(name)), home + "/Desktop"_L1);
    prepare(u"mkdir ~/Projects/map-server/desktop"_s);
    EXPECT_EQ(NamedPath::within(server, u"desktop"_s), server + "/desktop"_L1);
    EXPECT_EQ(NamedPath::find(u"desktop"_s, server), server + "/desktop"_L1);
    EXPECT_EQ(NamedPath::find(u"Desktop"_s, server), home + "/Desktop"_L1);
}
