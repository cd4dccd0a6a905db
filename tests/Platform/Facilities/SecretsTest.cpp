#include "Platform/Linux/Desktop/KeyringSecrets.h"

#include "Platform/Storage/Files.h"
#include "Platform/Storage/StorageNews.h"

#include "Support.h"

#include <QDeadlineTimer>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

#include <semaphore>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// What outlives each run of the program.
struct Vault
{
    Keyring *keyring = nullptr; ///< the keyring of the present run
    QByteArray content;
    QString refusal; ///< unless empty, reading and writing fail with it
    std::binary_semaphore mayAnswer{1};
    bool hangs = false;
    int declined = 0; ///< how often the user has refused to create a keyring
    bool isMissing = false;
};

class FakeKeyring : public Keyring
{
public:
    explicit FakeKeyring(Vault &vault) : m_vault(vault) { vault.keyring = this; }

    Result<QByteArray, QString> read() override
    {
        m_vault.mayAnswer.acquire();
        m_vault.mayAnswer.release();
        if (!m_vault.refusal.isEmpty())
            return m_vault.refusal;
        return m_vault.content;
    }

    bool isMissing() override { return m_vault.isMissing; }

    std::optional<QString> write(const QByteArray &content) override
    {
        if (m_vault.isMissing) {
            ++m_vault.declined;
            return u"Access denied."_s;
        }
        if (m_vault.hangs) {
            QEventLoop().exec();
            return u"It gave no answer."_s;
        }
        if (!m_vault.refusal.isEmpty())
            return m_vault.refusal;
        m_vault.content = content;
        return {};
    }

private:
    Vault &m_vault;
};

struct SecretsTest : testing::Test
{
    QTemporaryDir folder;
    const QString file = folder.filePath(u"settings/secrets.json"_s);
    Vault vault;

    /// One run of the program.
    struct Run : KeyringSecrets
    {
        explicit Run(SecretsTest &test) : KeyringSecrets(std::make_unique<FakeKeyring>(test.vault), test.file, 50ms) {}

        void waitUntilReady()
        {
            QEventLoop loop;
            connect(this, &Secrets::ready, &loop, &QEventLoop::quit);
            loop.exec();
        }
    };
};

TEST_F(SecretsTest, changesBeforeTheKeyringAnswersWin)
{
    vault.content = R"({"kept":"1","replaced":"2","removed":"3"})";
    vault.mayAnswer.acquire();
    {
        Run run(*this);
        run.set(u"replaced"_s, u"new"_s);
        run.set(u"removed"_s, {});
        EXPECT_FALSE(run.isReady());
        EXPECT_EQ(run.value(u"kept"_s), QString());
        EXPECT_EQ(run.value(u"replaced"_s), u"new"_s);

        vault.mayAnswer.release();
        run.waitUntilReady();
        EXPECT_TRUE(run.isReady());
        EXPECT_EQ(run.value(u"kept"_s), u"1"_s);
        EXPECT_EQ(run.value(u"replaced"_s), u"new"_s);
        EXPECT_EQ(run.value(u"removed"_s), QString());
    }
    EXPECT_EQ(vault.content, R"({"kept":"1","replaced":"new"})");
    EXPECT_FALSE(QFile::exists(file));
}

TEST_F(SecretsTest, areKeptInAPrivateFileUntilAKeyringTakesThem)
{
    vault.content = R"({"changed":"old","gone":"old","unread":"old"})";
    vault.refusal = u"It is locked."_s;
    {
        Run run(*this);
        run.set(u"changed"_s, u"new"_s);
        run.set(u"gone"_s, {});
    }
    EXPECT_EQ(QFileInfo(file).permissions() & 0x0fff, QFile::ReadUser | QFile::WriteUser);
    {
        Run run(*this);
        run.waitUntilReady();
        EXPECT_EQ(run.value(u"changed"_s), u"new"_s);
        EXPECT_EQ(run.value(u"unread"_s), QString());

        vault.refusal.clear();
        Q_EMIT vault.keyring->opened();
        run.waitUntilReady();
        EXPECT_EQ(run.value(u"unread"_s), u"old"_s);
    }
    EXPECT_EQ(vault.content, R"({"changed":"new","unread":"old"})");
    EXPECT_FALSE(QFile::exists(file));
}

TEST_F(SecretsTest, askToCreateAKeyringOnlyForANewOne)
{
    vault.isMissing = true;
    Run(*this).set(u"key"_s, u"1"_s);
    EXPECT_EQ(vault.declined, 1);
    {
        Run run(*this);
        run.waitUntilReady();
        EXPECT_EQ(run.value(u"key"_s), u"1"_s);
    }
    EXPECT_EQ(vault.declined, 1);
    Run(*this).set(u"other"_s, u"2"_s);
    EXPECT_EQ(vault.declined, 2);
}

TEST_F(SecretsTest, aKeyringThatHangsLosesNothing)
{
    vault.hangs = true;
    {
        Run run(*this);
        run.set(u"early"_s, u"1"_s);
        const QDeadlineTimer limit(patience);
        while (!QFile::exists(file) && !limit.hasExpired())
            std::this_thread::yield();
        EXPECT_TRUE(QFile::exists(file));
        run.set(u"key"_s, u"1"_s);
    }
    EXPECT_EQ(vault.content, "");
    vault.hangs = false;
    Run run(*this);
    run.waitUntilReady();
    EXPECT_EQ(run.value(u"key"_s), u"1"_s);
}

TEST_F(SecretsTest, areWrittenAtTheEndIfTheDiskWasFullBefore)
{
    vault.refusal = u"It is locked."_s;
    QString told;
    QObject reader;
    StorageNews::listen(&reader, [&told](const QString &sentence, StorageNews::News) { told += sentence; });
    const QString place = QFileInfo(file).path();
    ASSERT_TRUE(Files::replace(place, "no folder"));
    {
        Run run(*this);
        run.waitUntilReady();
        run.set(u"key"_s, u"1"_s);
        EXPECT_TRUE(waitUntil([&told] { return told.startsWith("Keys are not saved yet"_L1); }));
        EXPECT_EQ(StorageNews::unsaved(), told);
        ASSERT_TRUE(QFile::remove(place));
    }
    EXPECT_TRUE(QFile::exists(file));
    EXPECT_TRUE(StorageNews::unsaved().isEmpty());
}

TEST_F(SecretsTest, whatCannotBeReadIsNeverOverwritten)
{
    vault.content = "not ours";
    {
        Run run(*this);
        run.set(u"key"_s, u"1"_s);
    }
    EXPECT_EQ(vault.content, "not ours");

    QFile damaged(file);
    ASSERT_TRUE(damaged.open(QIODevice::WriteOnly | QIODevice::Truncate));
    damaged.write("{\"key\":");
    damaged.close();
    {
        Run run(*this);
        run.set(u"key"_s, u"2"_s);
    }
    QFile aside(QFileInfo(file).path() + u"/secrets.damaged.json"_s);
    ASSERT_TRUE(aside.open(QIODevice::ReadOnly));
    EXPECT_EQ(aside.readAll(), "{\"key\":");
}
