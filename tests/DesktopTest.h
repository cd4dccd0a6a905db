#pragma once

#include "Platform/Storage/FileLock.h"

#include "Support.h"

/// For tests that press keys, show windows or take names on the session bus: never on the user's own desktop,
/// and one at a time.
class DesktopTest : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!qEnvironmentVariableIsSet("SHIELDED"))
            GTEST_SKIP() << "needs the desktop of scripts/shielded";
        ASSERT_EQ(m_turn.take(std::chrono::seconds(50)), FileLock::Outcome::Taken);
    }

private:
    FileLock m_turn{qEnvironmentVariable("XDG_RUNTIME_DIR") + QStringLiteral("/desktop-test.lock")};
};
