#include "Dictation/Text/SnippetStore.h"

#include "Support.h"
#include "TestPlatform.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(SnippetStore, expandsATriggerThatIsSaidAlone)
{
    TestPlatform platform;
    {
        SnippetStore store;
        store.add(u" sig "_s, u"old"_s);
        store.add(u"SIG"_s, u"\nYours\n"_s);
        store.add(u"sig"_s, u"   "_s);
        store.add(u" "_s, u"nameless"_s);
    }
    const SnippetStore store;
    ASSERT_EQ(store.entries().size(), 1);
    EXPECT_EQ(store.entries().first().trigger, u"sig"_s);
    EXPECT_EQ(store.expand(u"  Sig \n"_s), u"\nYours\n"_s);
    for (const QString &text : {u"sig."_s, u"my sig"_s, u" "_s})
        EXPECT_EQ(store.expand(text), std::nullopt);
    EXPECT_FALSE(QFile::permissions(platform.folders.data + "/Brillhaven/snippets.json"_L1) & (QFile::ReadGroup | QFile::ReadOther));
}

TEST(SnippetStore, keepsADamagedFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"snippets.json"_s);
    const QByteArray damaged = R"([{"id":"e621e1f8-c36c-495a-93fc-0c247a3e6e5f","trigger":"sig"}])";
    ASSERT_TRUE(Files::replace(path, damaged));

    SnippetStore store(path);
    store.flush();
    EXPECT_TRUE(store.entries().isEmpty());
    EXPECT_EQ(Files::read(path), damaged);

    store.add(u"a"_s, u"b"_s);
    store.flush();
    EXPECT_EQ(SnippetStore(path).expand(u"a"_s), u"b"_s);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 2);
}
