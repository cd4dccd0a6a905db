#include "Platform/Storage/JsonFile.h"

#include "Platform/Storage/StorageNews.h"

#include "Support.h"

#include <QCoreApplication>
#include <QDir>
#include <QTemporaryDir>

#include <cmath>

using namespace Qt::StringLiterals;

TEST(JsonFile, givesBackWhatWasSaved)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"new/names.json"_s);
    EXPECT_FALSE(JsonFile::load<QStringList>(path));

    const QStringList names{u"bean"_s, u"größe/2"_s};
    ASSERT_TRUE(JsonFile::save(path, names));
    ASSERT_TRUE(JsonFile::save(path, names, {QJsonDocument::Indented, Files::Readers::OwnerOnly}));
    EXPECT_EQ(JsonFile::load<QStringList>(path), names);
    EXPECT_FALSE(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther));
    EXPECT_EQ(QDir(folder.filePath(u"new"_s)).entryList(QDir::Files), QStringList(u"names.json"_s));
}

TEST(JsonFile, neverWritesOverWhatItCanNotRead)
{
    QStringList told;
    QObject reader;
    StorageNews::listen(&reader, [&told](const QString &sentence, StorageNews::News) { told << sentence; });
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"names.json"_s);
    for (const QByteArray damaged : {"[\"bean\",", "[\"bean\",5]", ""}) {
        ASSERT_TRUE(Files::replace(path, damaged));
        EXPECT_FALSE(JsonFile::load<QStringList>(path));
        ASSERT_TRUE(JsonFile::save(path, QStringList(u"pea"_s)));
        EXPECT_EQ(JsonFile::load<QStringList>(path), QStringList(u"pea"_s));
    }
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 4);
    QCoreApplication::processEvents();
    EXPECT_EQ(told.size(), 3) << "once for each damaged file";
    EXPECT_EQ(Files::tail(folder.filePath(u"names.damaged2.json"_s), 100), u"[\"bean\",5]"_s);
}

TEST(JsonFile, writesNothingThatItCouldNotReadAgain)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"sizes.json"_s);
    ASSERT_TRUE(JsonFile::save(path, QList{0.5}));
    EXPECT_FALSE(JsonFile::save(path, QList{std::nan("")})); // JSON has no such number
    EXPECT_EQ(JsonFile::load<QList<double>>(path), QList{0.5});
}

namespace {

struct Bean
{
    QString id, name;

    static std::optional<Bean> fromJson(const QJsonObject &object)
    {
        Bean bean;
        return Json::read(object, "id"_L1, bean.id, "name"_L1, bean.name) ? std::optional(bean) : std::nullopt;
    }
    QJsonObject toJson() const { return {{"id"_L1, id}, {"name"_L1, name}}; }
};

} // namespace

TEST(JsonFile, keepsWhatANewerVersionHasAddedToARecord)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"beans.json"_s);
    ASSERT_TRUE(Files::replace(path, R"([{"id":"a","name":"old","soak":9},{"id":"b","name":"gone","soak":3}])"));
    ASSERT_TRUE(JsonFile::load<QList<Bean>>(path));
    for (int saves = 0; saves < 2; ++saves)
        ASSERT_TRUE(JsonFile::save(path, QList<Bean>{{u"c"_s, u"new"_s}, {u"a"_s, u"renamed"_s}}));
    EXPECT_EQ(Files::tail(path, 200), uR"([{"id":"c","name":"new"},{"id":"a","name":"renamed","soak":9}])"_s);
}

TEST(JsonFile, keepsAGoodFileThatCouldNotBeOpenedForAMoment)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"names.json"_s);
    ASSERT_TRUE(JsonFile::save(path, QStringList(u"bean"_s)));
    // A link to itself can't be opened by root either.
    const QString elsewhere = folder.filePath(u"elsewhere"_s);
    ASSERT_TRUE(QFile::rename(path, elsewhere) && QFile::link(path, path));
    EXPECT_FALSE(JsonFile::load<QStringList>(path));
    ASSERT_TRUE(QFile::remove(path) && QFile::rename(elsewhere, path));

    ASSERT_TRUE(JsonFile::save(path, QStringList(u"pea"_s)));
    ASSERT_TRUE(JsonFile::save(path, QStringList(u"lentil"_s)));
    EXPECT_EQ(JsonFile::load<QStringList>(folder.filePath(u"names.damaged.json"_s)), QStringList(u"bean"_s));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 2);
}
