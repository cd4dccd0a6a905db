#include "App/Dictation/DictationWiring.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"

#include "Dictation/DictationDesk.h"
#include "FakeField.h"

using namespace Qt::StringLiterals;

TEST(DictationWiring, aFieldOfOursGetsTheTextOnlyWhileItHasTheKeys)
{
    DictationDesk desk;
    AppState app;
    const DictationWiring wiring(app);
    app.chat()->setIsChatBusy(true); // so the text stays in the composer
    desk.dictation.setNotchExpanded(true);

    desk.dictate(u"elsewhere"_s);
    {
        const FakeField composer(u"composerField"_s, u"Please check"_s);
        desk.dictate(u"That it works."_s);
        EXPECT_EQ(composer.text(), u" that it works."_s);
    }
    const FakeField setting(u"anyOther"_s);
    desk.dictate(u"a name"_s);
    EXPECT_EQ(setting.text(), u"a name"_s);
    EXPECT_FALSE(desk.dictation.statusText().contains(u"Sent"));
    EXPECT_EQ(desk.typed(), u"elsewhere"_s);
}
