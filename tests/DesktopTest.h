#pragma once

#include "Platform/Storage/FileLock.h"

#include "Support.h"

#include <QCoreApplication>
#include <QProcess>

/// For tests that press keys, show windows or take names on the session bus: never on the user's own desktop,
/// and one at a time.
class DesktopTest : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!qEnvironmentVariableIsSet("SHIELDED"))
            GTEST_SKIP() << "needs the desktop of scripts/shielded";
        if (!qEnvironmentVariableIsSet("TESTS_ON_DISPLAY")) // else it was started by one that has its turn
            ASSERT_EQ(m_turn.take(std::chrono::seconds(50)), FileLock::Outcome::Taken);
    }

    /// Our own windows aren't on the display, unless the test starts itself again there.
    static bool ranOnDisplay(const QStringList &as = {})
    {
        if (qEnvironmentVariableIsSet("TESTS_ON_DISPLAY"))
            return false;
        const auto *test = testing::UnitTest::GetInstance()->current_test_info();
        QProcess again;
        const QByteArray name = QByteArray(test->test_suite_name()) + '.' + test->name();
        again.start(QStringLiteral("env"), QStringList{QStringLiteral("TESTS_ON_DISPLAY=1")} + as
                                               << QCoreApplication::applicationFilePath()
                                               << QStringLiteral("--gtest_filter=") + QString::fromLatin1(name));
        EXPECT_TRUE(again.waitForFinished(240'000) && again.exitStatus() == QProcess::NormalExit && !again.exitCode())
            << again.readAllStandardOutput().toStdString();
        EXPECT_EQ(QString::fromUtf8(again.readAllStandardError()), QString());
        return true;
    }

private:
    FileLock m_turn{qEnvironmentVariable("XDG_RUNTIME_DIR") + QStringLiteral("/desktop-test.lock")};
};
