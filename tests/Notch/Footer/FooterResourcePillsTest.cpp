#include "Island/IslandFooterPolicy.h"

#include "BackgroundWork.h"
#include "FakeHostLoad.h"
#include "ViewStage.h"

using namespace Qt::StringLiterals;

TEST(FooterResourcePills, followTheLoadOnlyWhileTheyAreShown)
{
    ViewStage stage;
    auto &host = stage.platform.use<FakeHostLoad>(stage.platform.hostLoad);
    host.memoryUse = {qint64(16) << 30, qint64(12) << 30};
    host.disk = {qint64(500) << 30, qint64(20) << 30, true};
    QQuickItem &view = stage.show("Column { padding: 8; spacing: 8; FooterResourcePills { showsMeters: true }"
                                  " FooterResourcePills { showsMeters: false } }");
    finishBackgroundWork(stage.app);
    const auto memory = [&] { return stage.find("memoryPill")->property("readout").value<ResourceReadout>().value; };
    EXPECT_EQ(memory(), u"12/16G"_s);
    EXPECT_FALSE(stage.find("processorPill")->isVisible());
    stage.savePicture(u"resource-pills"_s);

    view.setVisible(false);
    host.memoryUse->usedBytes = qint64(4) << 30;
    SystemResourceMonitor::shared().sampleNow(Force::No);
    EXPECT_EQ(memory(), u"12/16G"_s);
    view.setVisible(true);
    EXPECT_EQ(memory(), u"4/16G"_s);
}
