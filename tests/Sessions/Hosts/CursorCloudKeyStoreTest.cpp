#include "Sessions/Hosts/CursorCloudKeyStore.h"

#include "TestCredentials.h"

using namespace Qt::StringLiterals;
using namespace CursorCloudKeyStore;

struct CursorKey : TestCredentials
{
    const TestVariable variable{"CURSOR_API_KEY"};
};

TEST_F(CursorKey, theFirstLineThatSaysSomethingDecides)
{
    const struct { QString file; std::optional<QString> key; } cases[] = {
        {u"  0123456789abcdef\r\nCURSOR_API_KEY=later"_s, u"0123456789abcdef"_s},
        {u"# a comment that is long enough\nshort\nCURSOR_API_KEY= \"quoted\" "_s, u"quoted"_s},
        {u"CURSOR_API_KEY='quoted'"_s, u"'quoted'"_s},
        {u"CURSOR_API_KEY=\n0123456789abcdef"_s, {}},
    };
    for (const auto &[file, key] : cases)
        EXPECT_EQ(parseEnvFile(file), key) << file.toStdString();
}

TEST_F(CursorKey, isSavedForTheUserAloneAndSurvivesABadOne)
{
    EXPECT_EQ(*saveAPIKey(u" key_0123456789abcdef\n"_s),
              u"Cursor API key saved (key_012…cdef). Cloud agents can appear on the island."_s);
    EXPECT_TRUE(isPrivate(".brillhaven/cursor-cloud.env"));
    EXPECT_EQ(saveAPIKey(u"0123456789abcde"_s).error().sentence, u"That does not look like a Cursor user API key."_s);
    EXPECT_EQ(apiKey(), u"key_0123456789abcdef"_s);
}

TEST_F(CursorKey, aSaveThatFailsSaysSo)
{
    write(".brillhaven", "a file in the place of the folder");
    EXPECT_EQ(saveAPIKey(u"key_0123456789abcdef"_s).error().sentence, u"Could not save the Cursor API key."_s);
}
