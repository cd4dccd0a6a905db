#include "Errands/Travel/TravelBriefStore.h"
#include "Errands/Travel/TravelPrefPolicy.h"

#include "ViewStage.h"

using namespace Qt::StringLiterals;

TEST(TravelCard, changesTheTripAndKeepsWhatIsBeingTyped)
{
    ViewStage stage;
    TravelBriefStore &store = TravelBriefStore::shared();
    stage.app.chat()->setChatInlinePrompt(TravelPrefPolicy::travelPrefs({}, {}));
    store.update([](TravelBrief &brief) { brief.depart = QDate(2031, 1, 28); });
    stage.show("Item { width: 440; height: 560; TravelPrefPromptCard { width: 440 } }");

    stage.click("travelTo");
    for (const char letter : "bos"_ba)
        QTest::keyClick(&stage.window, letter);
    store.update([](TravelBrief &brief) { brief.origin = {u"SEA"_s, u"Seattle"_s}; });
    EXPECT_EQ(stage.find("travelFrom")->property("text"), u"Seattle (SEA)"_s);
    stage.click("travelFrom");
    EXPECT_EQ(stage.find("travelTo")->property("text"), u"Boston (BOS)"_s);

    stage.click("pax-3");
    stage.click("travelReturn");
    stage.picture();
    stage.click("earlierMonth");
    stage.click("2031-01-27"); // the day before the departure
    stage.click("laterMonth");
    stage.click("laterMonth");
    EXPECT_FALSE(store.snapshot().returnDate.isValid());
    stage.click("2031-03-09");
    stage.savePicture(u"travel-card"_s);
    EXPECT_EQ(store.snapshot().returnDate, QDate(2031, 3, 9));
    EXPECT_EQ(store.snapshot().passengers, 3);
    stage.click("oneway");
    EXPECT_FALSE(stage.find("travelReturn")->isVisible());
    stage.picture();
    stage.click("findFares");
    EXPECT_FALSE(stage.app.chat()->chatInlinePrompt());
}
