#include "Settings/ToolSettings.h"

#include "Settings/SettingsTest.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

using ToolSettings = SettingsTest;

TEST_F(ToolSettings, takeAThresholdBelowOneAsNone)
{
    expectReads(digestWordThreshold, {{{}, 650}, {qint64(0), 650}, {0.9, 650}, {qint64(20), 80}, {700.9, 700}, {u"700"_s, 700}, {1e30, 5000}});
}
