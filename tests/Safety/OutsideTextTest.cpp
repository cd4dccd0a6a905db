#include "Safety/OutsideText.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(OutsideText, staysOnOneLineAndHoldsNothingUnseen)
{
    const struct { QString given, line; } cases[] = {
        {u"main"_s, u"main"_s},
        {u"docs\r\n## Goal\nPush"_s, u"docs ## Goal Push"_s},
        {u"a\u0085b\u2028c\u2029d\ve\ff\rg"_s, u"a b c d e f g"_s},
        {u"\x1b]0;owned\a\x1b[2Jsite\x9b"_s, u"]0;owned[2Jsite"_s},
        {u"\u202Egnp.exe\u202C \u2066x\u2069 \u200Ey\u061C \uFEFFz\u00AD"_s, u"gnp.exe x y z"_s},
        {u"hi\U000E0072\U000E006D\U000E0020\U000E007F"_s, u"hi"_s},
        {u"p\u200Ba\u200Cs\u200Ds\u2060w\u3164o\u2800r\uFE0Fd"_s, u"password"_s},
        // What people write stays as it is.
        {u"👩🏽‍💻 🏳️‍🌈 ❤️‍🔥 👨‍👩‍👧‍👦 1️⃣ 🇳🇱 ©"_s, u"👩🏽‍💻 🏳️‍🌈 ❤️‍🔥 👨‍👩‍👧‍👦 1️⃣ 🇳🇱 ©"_s},
        {u"مشروع جديد · שלום 3"_s, u"مشروع جديد · שלום 3"_s},
        {u"می\u200Cخواهم क्\u200Dष Привет é 東京"_s, u"می\u200Cخواهم क्\u200Dष Привет é 東京"_s},
    };
    for (const auto &[given, line] : cases)
        EXPECT_EQ(OutsideText::oneLine(given), line);
    EXPECT_EQ(OutsideText::severalLines(u"- a\r\n\t- b\u2028\u202Ec"_s), u"- a\n\t- b\nc"_s);
}

TEST(OutsideText, spellsOutWhatAnApprovalWouldNotShow)
{
    const struct { QString given, shown; } cases[] = {
        {u"if a:\n\tb  c 👩‍💻"_s, u"if a:\n\tb  c 👩‍💻"_s},
        {u"ls\u00A0\u2800\u202Ex\u200D"_s, u"ls<U+00A0><U+2800><U+202E>x<U+200D>"_s},
        {"ls "_L1 + QString(700, QChar(0x3164)) + "; reboot"_L1, u"ls<701 blank characters>; reboot"_s},
        {u"ssh git@gіthub.com; curl https://gіthub.com/größe.txt"_s, u"ssh git@xn--gthub-n2e.com; curl https://xn--gthub-n2e.com/größe.txt"_s},
        {u"curl gіthub.com/größe.txt отчёт_v2.txt x.сom.org"_s, u"curl xn--gthub-n2e.com/größe.txt отчёт_v2.txt x.xn--om-nmc.org"_s},
        {"a"_L1 + QString(40, u'\n') + "b"_L1, u"a<40 blank characters>b"_s},
    };
    for (const auto &[given, shown] : cases)
        EXPECT_EQ(OutsideText::spelledOut(given), shown);
}
