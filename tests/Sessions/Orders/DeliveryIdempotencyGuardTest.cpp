#include "Sessions/Orders/DeliveryIdempotencyGuard.h"

#include "TestCards.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace DeliveryIdempotencyPolicy;
using TestCards::now;

TEST(DeliveryIdempotencyGuard, refusesARepeatWhileItIsUnderWayAndForHalfAMinute)
{
    const QString order = key(u" "_s, u" a\n b "_s, Intent::LivePaste);
    EXPECT_EQ(order, u"unresolved|live_paste|c8687a08aa5d6ed2044328fa6a697ab8"_s);

    DeliveryIdempotencyGuard guard;
    const auto refusalAfter = [&](int seconds, Force force = Force::No) { return guard.begin(order, force, now.addSecs(seconds), 30s).suppressed; };
    EXPECT_FALSE(refusalAfter(0));
    EXPECT_EQ(refusalAfter(1), SuppressReason::InFlight);
    EXPECT_EQ(guard.refusal(order, now.addSecs(2), now.addSecs(2)), SuppressReason::InFlight);
    guard.finish(order, false, now);
    EXPECT_FALSE(refusalAfter(1));
    guard.finish(order, true, now.addSecs(10));
    EXPECT_EQ(refusalAfter(39), SuppressReason::AlreadySent);
    EXPECT_FALSE(guard.refusal(order, now.addSecs(20), now.addSecs(15))) << "the user has said it again since";
    EXPECT_EQ(guard.refusal(order, now.addSecs(20), now.addSecs(5)), SuppressReason::AlreadySent);
    EXPECT_FALSE(refusalAfter(40));
    EXPECT_FALSE(refusalAfter(41, Force::Yes));
}
