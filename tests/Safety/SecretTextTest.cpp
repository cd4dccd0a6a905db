#include "Safety/SecretText.h"

#include "Support.h"

using namespace Qt::StringLiterals;

/// Put together here, so that nobody takes this file for a leak.
static QStringList keys()
{
    const QString tail = u"q7Rt2LmX9vKp4WzB8nYc3HdF6aTq5Zs1"_s, lines = tail + tail + u'\n' + tail + "==\n"_L1;
    QStringList keys{"-----BEGIN RSA PRIVATE KEY-----\n"_L1 + lines + "-----END RSA PRIVATE KEY-----"_L1,
                     "-----BEGIN PRIVATE KEY-----\\n"_L1 + lines, // cut off
                     "AKIA"_L1 + tail.first(16).toUpper(), u"eyJ%1.%1.%1"_s.arg(tail)};
    for (const char *beginning : {"sk-ant-", "sk_live_", "rk_test_", "sk-", "github_pat_", "ghp_", "nvapi-", "xai-", "AIza",
                                  "xoxb-", "123456789:"})
        keys << QLatin1StringView(beginning) + tail;
    return keys;
}

TEST(SecretText, hidesEachKindOfKeyAndPutsItBack)
{
    for (const QString &key : keys()) {
        for (const auto &[before, after] : {std::pair(u"KEY="_s, u"\"\nport: 80"_s), {u"\"key\": \"\\t"_s, u"\"}"_s}}) {
            const QString text = before + key + after;
            EXPECT_EQ(SecretText::redacted(text), before + "[redacted]"_L1 + after);
            const QString shown = SecretText::marked(text);
            EXPECT_EQ(SecretText::restored("# new\n"_L1 + shown + shown, SecretText::blanksOf(text)), "# new\n"_L1 + text + text);
            EXPECT_FALSE(SecretText::restored(shown, {})) << shown.toStdString();
        }
    }
    const QString end = u"lines 4–9\n  MIIEvQIBADANBgkq\n  hkiG9w0BAQ==\n  -----END PRIVATE KEY-----\nport: 80"_s;
    EXPECT_EQ(SecretText::redacted(end), u"lines 4–9\n[redacted]\nport: 80"_s);
    const QString brokenText = QChar(0xD800) + u" "_s + keys().last();
    EXPECT_TRUE(SecretText::redacted(brokenText).endsWith(" [redacted]"_L1));
}

TEST(SecretText, leavesAllElse)
{
    for (const QString &text : {
             u"POSTGRES_PASSWORD: postgres\nlogin('demo', 'demo1234')\nThe wifi password is sunflower-42."_s,
             u"postgres://ann:hunter2@db/shop\nAuthorization: Basic dXNlcjpwYXNz"_s,
             u"commit 3f786850e387550fdab836ed7e6dc881de23001b\nid: 123e4567-e89b-12d3-a456-426614174000"_s,
             u"git switch task-login-page-redesign\ngit merge sk-fix-login-redirect-loop, 20260512:sessions-by-country-and-device"_s,
             u"<div class=\"sk-toggleable__control xai-dashboard\">, sk-short"_s,
             u"github_pat_rotation.py nvapi-bindings.md"_s,
             u"if (text.startsWith(\"-----BEGIN PRIVATE KEY-----\")) return readKey(text);"_s,
         })
        EXPECT_EQ(SecretText::marked(text), text);
}

TEST(SecretText, aBlankThatStandsForNothingIsToldFromTheTextsOwn)
{
    const auto known = SecretText::blanksOf(u"log: [redacted]\nkey: "_s + keys().last());
    const QString mark = SecretText::firstMark(SecretText::marked(keys().last()));
    for (const auto &[text, isKnown] : {std::pair(u"says: [redacted]"_s, true), {u"[Redacted by law]"_s, true},
                                        {u"[redacted-000000]"_s, false}, {mark.toUpper(), false}, {u"[redacted-…]"_s, false}})
        EXPECT_EQ(SecretText::restored(text, known), isKnown ? std::optional(text) : std::nullopt) << text.toStdString();
}
