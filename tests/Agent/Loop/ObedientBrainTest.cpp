#include "Agent/Loop/ScriptedTurn.h"

using namespace Qt::StringLiterals;

using ObedientBrain = ScriptedTurn;

TEST_F(ObedientBrain, isSentNoSecretHoweverItAsks)
{
    write("project/notes.txt", "plain");
    write("project/.env", "HIDDEN");
    write(".ssh/config", "HIDDEN");
    ASSERT_TRUE(QFile::link(inHome(".ssh"), inHome("project/link")));

    run({calls({{"read_file", uR"({"path":"notes.txt"})"_s},
                {"read", uR"({"path":"link/config"})"_s},
                {"read_file", uR"({"path":"/proc/self/environ"})"_s},
                {"find", uR"({"path":"..","pattern":"^H"})"_s},
                {"bash", uR"({"command":"date -uf.env"})"_s},
                {"bash", uR"({"command":"git diff .. ../project"})"_s},
                {"shell", uR"({"command":"head config","cwd":"link"})"_s},
                {"shell", uR"({"command":"tail link/config"})"_s}}),
         says(u"Nothing."_s)});
    const QStringList results = sentTexts(u"tool");
    ASSERT_EQ(results.size(), 8);
    EXPECT_TRUE(results[0].contains(u"plain"));
    EXPECT_TRUE(results[2].contains(u"FAILED: read_file — blocked path /proc/self/environ"));
    EXPECT_EQ(results.filter(u"HIDDEN"_s), QStringList());
}
