#include "Island/Chat/ChatFeedPolicy.h"

#include "Agent/OrchestratorChatMessage.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using namespace ChatFeedPolicy;
using Role = OrchestratorChatMessage::Role;

TEST(ChatFeedPolicy, marksTheTurnsBubbles)
{
    const OrchestratorChatMessage older{.role = Role::User}, ask{.role = Role::User}, reply{.role = Role::Assistant};
    const Turn busy{.isBusy = true}, reviewing{.isBusy = true, .isAwaitingApproval = true};
    EXPECT_EQ(marks({}, busy), Marks{});
    EXPECT_EQ(marks({older, reply, ask}, busy), (Marks{.lastUserId = ask.idText(), .showsThinkingBubble = true}));
    EXPECT_EQ(marks({older, ask, reply}, busy), (Marks{.lastUserId = ask.idText(), .streamingId = reply.idText()}));
    EXPECT_EQ(marks({ask, reply}, {}), Marks{ask.idText()});
    const OrchestratorChatMessage spoken{.role = Role::User, .origin = ChatTurnOrigin::LocalVoice};
    EXPECT_EQ(marks({spoken, reply}, reviewing), Marks{spoken.idText()});
    EXPECT_EQ(marks({spoken, ask}, reviewing), Marks{spoken.idText()}) << "somebody else has asked meanwhile";
}

TEST(ChatFeedPolicy, showsAPhraseForHintsThatAreUnfit)
{
    const struct { QString hint, shown; bool rotates; } cases[] = {
        {u" Reading files\n"_s, u"Reading files"_s, false},
        {u" "_s, u"Working…"_s, true},
        {QString(73, u'a'), u"Working…"_s, true},
        {u"Got http 500"_s, u"Working…"_s, false},
        {u"Chat failed"_s, u"Working…"_s, false},
        {u"Please REVIEW before send"_s, u"Working…"_s, false},
    };
    for (const auto &[hint, shown, rotates] : cases) {
        EXPECT_EQ(thinkingText(hint, 4), shown);
        EXPECT_EQ(rotatesPhrases(hint), rotates) << hint.toStdString();
    }
}
