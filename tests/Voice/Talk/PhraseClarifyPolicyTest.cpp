#include "Voice/Talk/PhraseClarifyPolicy.h"

#include "Support.h"

TEST(PhraseClarifyPolicy, asksOnlyWhereAnAgentIsMeant)
{
    const struct { const char *heard; bool asks; } cases[] = {
        {"Tell Rock to run the tests.", true},
        {"please open crock CLI", true},
        {"Launch rock.", true},
        {"tell Grok to run the tests", false},
        {"open rock playlist", false},
        {"tell Rocky to call", false},
        {"tell Claude to ask rock to go", false},
    };
    for (const auto &[heard, asks] : cases)
        EXPECT_EQ(PhraseClarifyPolicy::question(QString::fromUtf8(heard)).has_value(), asks) << heard;
}
