#include "Safety/SecretPlaces.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(SecretPlaces, areKnownByTheirNamesAndOrdinarySourcesAreNot)
{
    const struct { const char *path; bool isSecret; } cases[] = {
        {"shop/certs/server.PEM", true}, {".pgpass", true}, {".zsh_history", true}, {".claude.json", true},
        {".mozilla/firefox/a.default/key4.db", true}, {".config/chromium/Default/Cookies", true},
        {"shop/src/key.cpp", false}, {"shop/key", false}, {"shop/order_history", false}, {"shop/src/auth.py", false},
    };
    const TestPlatform platform;
    const SecretPlaces places;
    for (const auto &[path, isSecret] : cases)
        EXPECT_EQ(places.secretPathReason(u"/home/wren/"_s + QLatin1StringView(path)).has_value(), isSecret) << path;
}
