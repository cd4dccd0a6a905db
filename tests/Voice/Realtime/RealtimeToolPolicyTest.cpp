#include "Voice/Realtime/RealtimeToolPolicy.h"

#include "Platform/Json.h"

#include "Support.h"

TEST(RealtimeToolPolicy, readsOnlyWhatTheCatalogOffers)
{
    const struct { const char *tool, *args, *read, *line; } cases[] = {
        {"open_terminal", R"({"cwd":" ~/a ","command":"rm -r ~"})", R"({"cwd":"~/a"})", "Opening Terminal…"},
        {"open_url", R"({"url":"a.org"})", R"({"target":"a.org"})", "Opening…"},
        {"open_path", R"({"target":"","url":"a.org"})", R"({"target":""})", "Opening…"},
        {"open_app", "{}", "{}", "Opening app…"},
        {"read_session_history", R"({"limit":1e99})", R"({"limit":80})", "Reading session history…"},
        {"read_session_history", R"({"limit":"12"})", R"({"limit":12})", "Reading session history…"},
        {"read_session_history", R"({"limit":"all"})", R"({"limit":40})", "Reading session history…"},
        {"arrange_terminals", R"({"detach_tabs":1})", R"({"detach_tabs":true})", "Separating tabs & arranging…"},
        {"arrange_terminals", R"({"detach_tabs":"true"})", "{}", "Arranging terminals…"},
        {"continue_session", R"({"query":"a","message":" ","mode":"Paste","force":"TRUE"})",
         R"({"force":true,"message":"","mode":"paste","query":"a"})", ""},
        {"mac_set_field", R"({"field":"To","value":" x "})", R"({"field":"To","value":" x "})", "Setting field…"},
    };
    for (const auto &[tool, args, read, line] : cases) {
        const auto plan = RealtimeToolPolicy::plan(QLatin1String(tool), Json::parse(args).toObject());
        ASSERT_TRUE(plan) << tool;
        EXPECT_EQ(Json::text(plan->args), QByteArray(read));
        EXPECT_EQ(plan->busyLine, QString::fromUtf8(line));
        // An approved call is read once more, and must stay the one that was approved.
        EXPECT_EQ(RealtimeToolPolicy::plan(QLatin1String(tool), plan->args)->args, plan->args);
    }
}
