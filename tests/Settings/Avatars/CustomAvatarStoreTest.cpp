#include "Settings/Avatars/CustomAvatarStore.h"

#include "Platform/Storage/Files.h"

#include "Settings/Avatars/ModelBytes.h"
#include "Support.h"
#include "TestPlatform.h"

#include <sys/stat.h>

using namespace Qt::StringLiterals;

namespace {

struct ImportedAvatars : testing::Test
{
    TestPlatform platform;
    const QString root = CustomAvatarStore::defaultRoot();
    CustomAvatarStore store;

    QString file(const QString &name, const QByteArray &content = modelBytes())
    {
        const QString path = platform.folders.home + u'/' + name;
        EXPECT_TRUE(Files::replace(path, content));
        return path;
    }
    QStringList kept() const { return QDir(root).entryList(QDir::Files | QDir::Hidden); }
};

} // namespace

TEST_F(ImportedAvatars, areCopiedNamedAndKnownAtTheNextStart)
{
    ASSERT_TRUE(Files::replace(root + "/.old.partial"_L1, "cut off"));
    const QString link = platform.folders.home + "/My <cat> v1.2.vrm"_L1;
    ASSERT_TRUE(QFile::link(file(u"target.vrm"_s), link));
    const auto avatar = store.importFile(link);
    ASSERT_TRUE(avatar);
    EXPECT_EQ(avatar->name, u"My cat v1.2"_s);
    EXPECT_EQ(Files::read(*store.fileURL(avatar->id)), modelBytes());
    EXPECT_EQ(kept().size(), 2);
    EXPECT_EQ(CustomAvatarStore().list(), QList{*avatar});
    EXPECT_EQ(store.importFile(file(u"?!.vrm"_s))->name, u"Custom"_s);

    for (int more = 0; more < 6; ++more)
        ASSERT_TRUE(store.importFile(link));
    EXPECT_EQ(store.importFile(link).error().userMessage(), u"You can keep up to 8 imported models. Remove one first."_s);
}

TEST_F(ImportedAvatars, leaveNothingBehindWhenRefused)
{
    const QString pipe = platform.folders.home + "/pipe.vrm"_L1, huge = file(u"huge.vrm"_s);
    ASSERT_EQ(mkfifo(qPrintable(pipe), 0600), 0);
    ASSERT_TRUE(QFile::resize(huge, 67'108'865));
    const std::pair<QString, QString> cases[] = {
        {pipe, u"Choose a .vrm file."_s},
        {platform.folders.home, u"Choose a .vrm file."_s},
        {u"/nowhere.vrm"_s, u"Choose a .vrm file."_s},
        {huge, u"That model is larger than 64 MB."_s},
        {file(u"cut.vrm"_s, modelBytes().chopped(3)), u"That file isn't a readable VRM model."_s},
    };
    for (const auto &[path, message] : cases) {
        EXPECT_EQ(store.importFile(path).error().userMessage(), message);
        EXPECT_EQ(kept(), QStringList());
    }
}

TEST_F(ImportedAvatars, neverOverwriteAnIndexThatWasNotRead)
{
    for (const QByteArray &index : {QByteArray("[{\"id\":"), "[]" + QByteArray(70'000, ' ')}) {
        ASSERT_TRUE(Files::replace(root + "/avatars.json"_L1, index));
        ASSERT_TRUE(CustomAvatarStore().importFile(file(u"a.vrm"_s)));
        const auto holdsIt = [&](const QString &name) { return Files::read(root + u'/' + name) == index; };
        EXPECT_EQ(std::ranges::count_if(kept(), holdsIt), 1);
    }
}
