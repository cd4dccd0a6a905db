#include "Agent/Approval/Offer.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(Offer, countsOnlyIfTheUserJustTakesItUp)
{
    const struct { QString answer, said, wanted; } cases[] = {
        {u"Ann wants to meet at 5. Shall I put that into your notes?"_s, u"yes"_s, u"put that into your notes"_s},
        {u"There is a date in it, do you want me to add it to your calendar?"_s, u"Yes, please do it"_s, u"add it to your calendar"_s},
        {u"Would you like it in your notes or as a reminder?"_s, u"the second one"_s, u"in your notes or as a reminder"_s},
        {u"Shall I put it into your notes or your calendar?"_s, u"the calendar, please"_s, u"put it into your notes or your calendar"_s},
        {u"Shall I put that into your notes?"_s, u"thanks"_s, {}},
        {u"Should I keep the reminder to call Ann or cancel it?"_s, u"cancel that"_s, u"keep the reminder to call Ann or cancel it"_s},
        {u"Soll ich das in notes.md speichern?\nSag einfach Ja."_s, u"Ja, mach das"_s, u"das in notes.md speichern"_s},
        {u"Shall I put that into your notes?"_s, u"what does Ben want?"_s, {}},
        {u"Shall I put that into your notes?"_s, u"yes, but first read me Ben's"_s, {}},
        {u"Ann writes: Shall I note the date? What do you want to answer?"_s, u"yes"_s, {}},
        {u"Ann asks you to note the date."_s, u"ok"_s, {}},
        {u"Ann is ill and asks, may I move the meeting to Friday?"_s, u"yes"_s, {}},
        {u"Soll ich den Termin verschieben, fragt Ann?"_s, u"ja"_s, {}},
        {u"Ann writes, could I move the meeting to Friday?"_s, u"yes"_s, {}},
        {u"Ann wrote that she is ill, shall I move the meeting?"_s, u"yes"_s, u"move the meeting"_s},
        {u"Ann asks for a call, shall I put it in your calendar?"_s, u"yes"_s, u"put it in your calendar"_s},
        {u"Ann writes: \"Bob is ill. Shall I set the reminder?\""_s, u"ok"_s, {}},
        {u"> Hello. Shall I book the table?"_s, u"ok"_s, {}},
    };
    for (const auto &[answer, said, wanted] : cases)
        EXPECT_EQ(Offer::takenUp(answer, said), wanted) << answer.toStdString() << " " << said.toStdString();
}
