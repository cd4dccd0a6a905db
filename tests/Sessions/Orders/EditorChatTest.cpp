#include "Sessions/Orders/EditorChat.h"

#include "FakeControls.h"

using namespace Qt::StringLiterals;

TEST(EditorChat, pressesReturnOnlyWhileItsFieldIsAsItWas)
{
    enum Change { None, OtherProject, UserWritesElsewhere, OtherField, NotReady };
    const struct { QString project; Change change; TerminalDelivery::Outcome outcome; QString posted; } cases[] = {
        {u"seed"_s, None, TerminalDelivery::NotSent, {}},
        {u"lantern"_s, OtherProject, TerminalDelivery::NotSent, {}},
        {u"lantern"_s, OtherField, TerminalDelivery::NotSubmitted, u"paste"_s},
        {u"lantern"_s, NotReady, TerminalDelivery::NotSubmitted, u"paste"_s},
        {u"lantern"_s, None, TerminalDelivery::Unconfirmed, u"paste return"_s}, // the text stays in the field
        {u"lantern"_s, UserWritesElsewhere, TerminalDelivery::Unconfirmed, u"paste return"_s},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        ControlledDesk desk;
        if (row.change == OtherProject)
            desk.windows.windows.first().title = u"notes.md - lantern-web"_s;
        desk.controls.marks = {u"Chat input"_s};
        desk.controls.focused = desk.controls.add({.role = u"AXTextArea"_s, .isFocused = true, .isEditable = true});
        const auto mayPressReturn = [&] {
            desk.windows.activeWindow += row.change == UserWritesElsewhere;
            desk.controls.at(*desk.controls.focused).details.isFocused = row.change != OtherField;
            return [](bool answer) -> QCoro::Task<bool> { co_return answer; }(row.change != NotReady);
        };
        EXPECT_EQ(desk.finish(EditorChat::sendLine({desk.pid, row.project}, u"Fix it"_s, mayPressReturn, {})).outcome, row.outcome);
        EXPECT_EQ(desk.keys.posted.join(u' '), row.posted);
    }
}
