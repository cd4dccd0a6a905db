#include "Desktop/Organizer/MacProductivityServiceNotes.h"

#include "Hands/HandsRuntime.h"
#include "Platform/Linux/Organizer/MarkdownNotes.h"
#include "Platform/Storage/Files.h"

#include "FakeOpener.h"
#include "FakeWindows.h"
#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using namespace MacProductivityService;

static QString said(QCoro::Task<MacActionResult> action)
{
    return wait(std::move(action)).toolLine();
}

TEST(Notes, areMadeFoundAndOpenedInsideTheirFolder)
{
    TestPlatform platform;
    const QDir root(platform.folders.home + "/Notes"_L1);
    platform.use<MarkdownNotes>(platform.notes, platform, root.path());
    auto &opener = platform.use<FakeOpener>(platform.opener);
    auto &desktop = platform.use<FakeWindows>(platform.windows);
    root.mkpath(u"Work"_s);

    EXPECT_EQ(said(notesCreate(u" ../../Plan "_s, {}, u".."_s)),
              u"OK: notes_create — Created note \"../../Plan\". [app=Notes folder=Notes title=../../Plan]"_s);
    EXPECT_TRUE(said(notesCreate(u"../../Plan"_s, u"again"_s, {})).startsWith("OK:"_L1));
    EXPECT_TRUE(said(notesCreate(u"Seeds"_s, u"a plan"_s, u"work"_s)).contains("folder=Work"_L1));
    EXPECT_EQ(root.entryList(QDir::Files).size(), 2);

    const QFileInfo first(root.filePath(root.entryList(QDir::Files).value(0)));
    const QString plan = u"\n• ../../Plan"_s + first.lastModified().toString(u" (yyyy-MM-dd)"_s);
    EXPECT_EQ(said(notesSearch(u"PLAN"_s, 8)),
              u"OK: notes_search — Found 2 note(s) for \"PLAN\":%1%1 [count=2 query=PLAN]"_s.arg(plan));
    EXPECT_TRUE(said(notesSearch({}, 8)).contains("Found 3 note(s)"_L1));
    EXPECT_TRUE(said(notesSearch(u"plan"_s, -5)).contains("\nNot listed: 1 more. [count=1"_L1));

    const QString inText = said(notesSearch(u"A plan"_s, 8));
    EXPECT_TRUE(inText.startsWith(u"OK: notes_search — Found 1 note(s) with \"A plan\" in the text:\n• Seeds ("_s));
    EXPECT_TRUE(inText.contains(u" [count=1 file=%1/Work/"_s.arg(root.path())));

    desktop.windows = {{.title = QDir(root.filePath(u"Work"_s)).entryList(QDir::Files).value(0) + " - Editor"_L1}};
    EXPECT_TRUE(said(notesOpen(u"seed"_s)).contains("Opened note \"Seeds\"."_L1));
    EXPECT_EQ(Files::read(opener.opened.at(0).toLocalFile()), "# Seeds\n\na plan\n");
    EXPECT_TRUE(said(notesCreate(u"key: a  b!"_s, {}, {})).startsWith("OK:"_L1));
    EXPECT_EQ(Files::read(root.filePath(root.entryList({u"*-key-*"_s}).value(0))), "# key: a b!\n\nkey: a  b!\n");
    EXPECT_TRUE(said(notesCreate(u"Seeds of Bob"_s, {}, {})).startsWith("OK:"_L1)); // newer
    EXPECT_TRUE(said(notesOpen(u"seeds"_s)).contains("note \"Seeds\""_L1));
    EXPECT_TRUE(said(notesSearch(u"seeds"_s, 8)).contains(QRegularExpression(u"2 note.*file=\\S+-Seeds\\.md"_s, QRegularExpression::DotMatchesEverythingOption)));
    EXPECT_TRUE(said(notesSearch(u"Bob seeds"_s, 8)).contains(u"• Seeds of Bob"_s));
    EXPECT_TRUE(said(notesSearch(u"plan a"_s, 8)).contains(u"with \"plan a\" in the text:\n• Seeds ("_s));
    opener.succeeds = false;
    EXPECT_TRUE(said(notesOpen(u"seed"_s)).startsWith("FAILED:"_L1));
}

TEST(Notes, takeWhatIsWrittenUnderATitleThatIsThere)
{
    TestPlatform platform;
    const QDir root(platform.folders.home + "/Notes"_L1);
    platform.use<MarkdownNotes>(platform.notes, platform, root.path());
    for (const char *said : {"note: Shopping list: milk", "make a note: shopping list: eggs", "note: list: rope", "make a new note: shopping list: nails",
                             "create a note called Ideas", "note: ideas: a kite"})
        EXPECT_EQ(wait(HandsRuntime::shared().execute({QString::fromUtf8(said)})).status, SkillReceipt::Status::Ok);
    QStringList notes;
    for (const QString &file : root.entryList(QDir::Files))
        notes << QString::fromUtf8(*Files::read(root.filePath(file))).simplified();
    notes.sort();
    EXPECT_EQ(notes, (QStringList{u"# Ideas a kite"_s, u"# Shopping list milk eggs"_s, u"# list rope"_s, u"# shopping list nails"_s}));
}

TEST(Notes, getFurtherLinesInTheFormOfTheirLast)
{
    TestPlatform platform;
    const QDir root(platform.folders.home + "/Notes"_L1);
    platform.use<MarkdownNotes>(platform.notes, platform, root.path());
    const struct { const char *before, *after; } cases[] = {
        {"# Shopping list\n\neggs\n", "# Shopping list\n\neggs\nmilk\nbread\n"},
        {"# Shopping list\n\n- eggs", "# Shopping list\n\n- eggs\n- milk\n- bread\n"},
        {"# Shopping list\n\n9. eggs\n   - brown", "# Shopping list\n\n9. eggs\n   - brown\n10. milk\n11. bread\n"},
        {"# Shopping list\r\n\r\n* [x] eggs\r\n", "# Shopping list\r\n\r\n* [x] eggs\r\n* [ ] milk\r\n* [ ] bread\r\n"},
    };
    for (const auto &[before, after] : cases) {
        ASSERT_TRUE(Files::replace(root.filePath(u"list.md"_s), before));
        EXPECT_EQ(said(notesAppend(u"shopping"_s, u"milk\nbread"_s)),
                  u"OK: notes_append — Added to note \"Shopping list\". [app=Notes folder=Notes]"_s);
        EXPECT_EQ(Files::read(root.filePath(u"list.md"_s)), after);
    }
    for (const char *text : {"## Decisions\n\nWe ship on Friday.", "Next steps:\n- ask Ann", "```\nmake\n```"}) {
        ASSERT_TRUE(Files::replace(root.filePath(u"list.md"_s), "# Shopping list\n\n1. eggs\n"));
        said(notesAppend(u"shopping"_s, QString::fromUtf8(text)));
        EXPECT_EQ(Files::read(root.filePath(u"list.md"_s)), QByteArray("# Shopping list\n\n1. eggs\n") + text + '\n');
    }
    ASSERT_TRUE(Files::replace(root.filePath(u"other.md"_s), "# Shopping in Rome\n"));
    for (const auto &title : {u"shopping"_s, u"groceries"_s})
        EXPECT_TRUE(said(notesAppend(title, u"milk"_s)).contains("Nothing was added. There are: Shopping in Rome; Shopping list. It may also be a file"_L1));
    EXPECT_TRUE(said(notesAppend(u"shopping list"_s, u"milk"_s)).startsWith("OK:"_L1));
}
