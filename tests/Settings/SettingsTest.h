#pragma once

#include "Settings/BrillhavenSettings.h"

#include "Support.h"
#include "TestPlatform.h"

/// Begins with no setting stored.
class SettingsTest : public testing::Test
{
protected:
    template<typename Value>
    struct Reading
    {
        std::optional<PreferenceValue> stored;
        Value expected;
    };

    /// Stores each row's value under the setting's key, as another version might have, and reads the setting.
    template<typename Setting>
    static void expectReads(const Setting &setting, std::initializer_list<Reading<std::invoke_result_t<Setting>>> rows)
    {
        for (const auto &row : rows) {
            BrillhavenSettings::persist(row.stored, setting.key);
            EXPECT_EQ(setting(), row.expected) << setting.key.toString().toStdString() << ", row " << &row - rows.begin();
        }
    }

    TestPlatform platform;
    PreferenceStore &store = BrillhavenSettings::liveStore();
};
