#include "Agent/Sidecar/SessionTrackerBoard.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;
using enum SessionTrackerNode::NodeStatus;

TEST(SessionTrackerBoard, namesStepsAndReadsTheirStatusByWholeWords)
{
    const TestPlatform platform;
    const auto board = SessionTrackerBoard::graph(
        u"r"_s, u"p"_s, u'\n' + QString(73, u'x'),
        {{u"web_search  runTests"_s, {}, u"Running"_s}, {u"_"_s, QString(72, u'y'), u"failure"_s}, {u"_"_s, u" no "_s, u"FAILED"_s}});
    EXPECT_EQ(board.nodes[0].detail, QString(69, u'x') + u'…');
    EXPECT_EQ(board.nodes[0].status, Processing);
    EXPECT_EQ(board.agents(), (QList<SessionTrackerNode>{
                                  {u"sub-0-web_search  runTests"_s, u"Web Search RunTests"_s, u"Running"_s, Running},
                                  {u"sub-1-_"_s, {}, QString(72, u'y'), Idle},
                                  {u"sub-2-_"_s, {}, u"no"_s, Error}}));
}
