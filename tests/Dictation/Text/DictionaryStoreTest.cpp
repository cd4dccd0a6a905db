#include "Dictation/Text/DictionaryStore.h"

#include "Dictation/Text/DictionaryPairPolicy.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

#include <sys/stat.h>

using namespace Qt::StringLiterals;

namespace {

struct DictionaryStoreTest : testing::Test
{
    TestPlatform platform;
    const QString path = platform.folders.data + "/Brillhaven/dictionary.json"_L1;

    static DictionaryEntry pair(QStringView find, QStringView replace) { return {QUuid::createUuid(), find.toString(), replace.toString()}; }

    struct stat status() const
    {
        struct stat status = {};
        ::stat(qPrintable(path), &status);
        return status;
    }
};

} // namespace

TEST_F(DictionaryStoreTest, replacesTheLongestFirstAndLetterByLetter)
{
    DictionaryStore store;
    EXPECT_EQ(store.apply(u"log"_s), u"log"_s);
    store.setEntries(store.entries() + QList{pair(u"log", u"LOGX"), pair(u"price", uR"($5 C:\temp \1 ($0))"), pair(u"c++", u"C++"), pair(u"über", u"Uber"), pair(u"the", u"a")});

    const std::pair<QStringView, QStringView> cases[] = {
        {u"catalog login log.txt my_log log2 élog LOG", u"catalog login LOGX.txt my_LOGX log2 élog LOGX"},
        {u"xvs codex, cursor ideally", u"xvs codex, cursor ideally"},
        {u"Open cursor ide please", u"Open Cursor IDE please"},
        {u"the PRICE", uR"(the $5 C:\temp \1 (PRICE))"},
        {u" c++ in iterm2 ", u" C++ in iTerm2 "},
        {u"İ ß ẞ ﬁ 𐐀 ÜBER brill haven", u"İ ß ẞ ﬁ 𐐀 Uber Brillhaven"},
    };
    for (const auto &[said, written] : cases)
        EXPECT_EQ(store.apply(said.toString()), written.toString());
}

TEST(DictionaryPairPolicy, refusesHarmfulPairs)
{
    const struct { QStringView find, replace; bool isBlocked; } cases[] = {
        {u"  ", u"x", true}, {u"The", u"x", true}, {u"dogs", u"dog", true}, {u"Dogs", u"dog", false},
        {u"deploy", u"deploy. I meant ship it", true}, {u"the cursor", u"the", true}, {u"kube", u"kubernetes", false},
        {u"my app", u"app", false}, {u"iterm2", u"iTerm2", false},
    };
    for (const auto &[find, replace, isBlocked] : cases)
        EXPECT_EQ(DictionaryPairPolicy::isBlocked(find.toString(), replace.toString()), isBlocked) << find.toString().toStdString();
}

TEST_F(DictionaryStoreTest, keepsWhatTheUserAddsAcrossStarts)
{
    QList<DictionaryEntry> entries;
    {
        DictionaryStore store;
        store.add(u" Foo "_s, u" bar "_s); // while the file is still being read
        const QUuid id = store.entries().last().id;
        store.add(u"foo"_s, u"baz"_s);
        EXPECT_EQ(store.entries().last(), (DictionaryEntry{id, u"Foo"_s, u"baz"_s}));

        store.add(u"the"_s, u"refused"_s);
        store.add(u"grok"_s, u"Grok"_s);
        store.add(u"VS code"_s, u"VSCode"_s);
        store.add(u"dogs"_s, u"hounds"_s);
        store.add(u"Dogs"_s, u"dog"_s);
        store.add(u"push to talk"_s, u"Press-to-Talk"_s); // once among the product's words
        entries = store.entries();
    }
    EXPECT_EQ(entries.size(), 35);
    EXPECT_EQ(status().st_mode & 0777, 0600);

    const auto file = status().st_ino;
    DictionaryStore store;
    EXPECT_EQ(store.entries(), entries);
    EXPECT_EQ(store.apply(u"grok in vs code, dogs"_s), u"Grok in VSCode, dog"_s);
    store.add(u"FOO"_s, u"baz"_s);
    store.flush();
    EXPECT_EQ(status().st_ino, file) << "written without a change";
}

TEST_F(DictionaryStoreTest, dropsWhatEarlierVersionsPutThereAndBringsNothingBack)
{
    const QList stored = {pair(u"right command", u"Right ⌘"), pair(u"codex cli", u"Codex"), pair(u"cursor ide", u"IDE"), pair(u"kube", u"kubernetes")};
    ASSERT_TRUE(JsonFile::save(platform.folders.data + "/Tarrowind/dictionary.json"_L1, stored));
    {
        DictionaryStore store;
        EXPECT_EQ(store.apply(u"the right command in the codex cli, the cursor ide and kube"_s), u"the right command in the Codex CLI, the IDE and kubernetes"_s);
        store.setEntries({});
        store.save();
    }
    EXPECT_EQ(DictionaryStore().entries(), QList<DictionaryEntry>());
}

TEST_F(DictionaryStoreTest, fallsBackOnTheLegacyFileAndKeepsADamagedOne)
{
    const QByteArray damaged = R"([{"id":"nonsense","find":"a b","replace":"c"}])";
    const QList legacy = {pair(u"VSCODE", u"Code"), pair(u"it", u"IT"), pair(u"kube", u"kubernetes")};
    ASSERT_TRUE(Files::replace(path, damaged));
    ASSERT_TRUE(JsonFile::save(platform.folders.data + "/Tarrowind/dictionary.json"_L1, legacy));

    DictionaryStore store;
    store.flush();
    EXPECT_EQ(store.entries().size(), 32);
    EXPECT_EQ(store.entries().first(), legacy.last());
    EXPECT_EQ(JsonFile::load<QList<DictionaryEntry>>(path), store.entries());
    const QFileInfoList files = QFileInfo(path).dir().entryInfoList(QDir::Files);
    EXPECT_TRUE(std::ranges::any_of(files, [&](const QFileInfo &file) { return Files::read(file.filePath()) == damaged; }));
}
