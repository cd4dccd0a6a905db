#include "Sessions/Orders/EditorChat.h"

#include "FakeControls.h"

using namespace Qt::StringLiterals;

TEST(EditorChat, pressesReturnOnlyWhileAllIsAsItWas)
{
    const struct { QString project; bool losesWindow, staysReady; TerminalDelivery::Outcome outcome; QString posted; } cases[] = {
        {u"seed"_s, false, true, TerminalDelivery::NotSent, {}},
        {u"lantern"_s, true, true, TerminalDelivery::NotSubmitted, u"paste"_s},
        {u"lantern"_s, false, false, TerminalDelivery::NotSubmitted, u"paste"_s},
        {u"lantern"_s, false, true, TerminalDelivery::Unconfirmed, u"paste return"_s}, // the text stays in the field
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        ControlledDesk desk;
        desk.controls.marks = {u"Chat input"_s};
        desk.controls.focused = desk.controls.add({.role = u"AXTextArea"_s, .isEditable = true});
        const auto mayPressReturn = [&] {
            desk.windows.activeWindow += row.losesWindow;
            return [](bool answer) -> QCoro::Task<bool> { co_return answer; }(row.staysReady);
        };
        EXPECT_EQ(desk.finish(EditorChat::sendLine({desk.pid, row.project}, u"Fix it"_s, mayPressReturn, {})).outcome, row.outcome);
        EXPECT_EQ(desk.keys.posted.join(u' '), row.posted);
    }
}
