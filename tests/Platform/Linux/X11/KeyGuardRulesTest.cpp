#include "Platform/Linux/X11/KeyGuardRules.h"

#include "Support.h"

using namespace std::chrono_literals;
using enum KeyGuardRules::Event;
using enum KeyGuardRules::Fact;
using enum KeyGuardRules::Press;
using enum KeyGuardRules::Verdict;
using Windows::KeysStay::Always;
using Windows::KeysStay::UntilWriting;
using Windows::KeysStay::WhileWriting;

constexpr unsigned isGone = HasPlace; // the place, which he mostly has

/// A window that is watched since 10 s, and takes the keys or is typed into at the time of the question.
TEST(KeyGuardRules, tellWhoGetsTheKeys)
{
    struct Pressed { KeyGuardRules::Press press; KeyGuardRules::Time at; bool isInOurs = false; };
    const struct {
        const char *story;
        Windows::KeysStay stay;
        QList<Pressed> pressed;
        KeyGuardRules::Event event;
        KeyGuardRules::Time at;
        unsigned facts;
        KeyGuardRules::Verdict verdict;
    } cases[] = {
        {"nobody writes, and he waits for it", WhileWriting, {}, TakesKeys, 11s, OurDoing, Hold},
        {"he types at once, before he can have seen it", WhileWriting, {}, IsTypedInto, 11'200ms, OurDoing, GiveBack},
        {"he has seen it, and types", WhileWriting, {}, IsTypedInto, 11'500ms, OurDoing, Pass},
        {"an agent's window has them, and he writes on where he was", UntilWriting, {}, IsTypedInto, 11'500ms, OurDoing, GiveBack},
        {"an agent's window has them, and he has turned to it", UntilWriting, {{Button, 11'200ms}}, IsTypedInto, 11'500ms, OurDoing, Pass},
        {"he has begun to write", WhileWriting, {{Letter, 10'500ms}}, TakesKeys, 11s, OurDoing, GiveBack},
        {"he has clicked into his own window since he asked for it", WhileWriting, {{Click, 9'900ms}}, TakesKeys, 12s, OurDoing, GiveBack},
        {"he has sent something off", WhileWriting, {{Return, 10'500ms}}, TakesKeys, 11s, OurDoing, GiveBack},
        {"he wrote long ago, and may look up from it", WhileWriting, {{Letter, 10'500ms}}, TakesKeys, 60s, OurDoing, GiveBack},
        {"it is none of his", Always, {}, TakesKeys, 11s, OurDoing, GiveBack},
        {"it is none of his, however long he looks at it", Always, {}, IsTypedInto, 60s, OurDoing, GiveBack},
        {"he clicks it", Always, {{Letter, 10'500ms}, {Button, 10'900ms}}, TakesKeys, 11s, OurDoing, Pass},
        {"he clicked something long before", Always, {{Button, 10'100ms}}, TakesKeys, 12s, OurDoing, GiveBack},
        {"he clicked before it was there", Always, {{Button, 9'900ms}}, TakesKeys, 10'100ms, OurDoing, GiveBack},
        {"he clicks a button of ours", Always, {{Button, 10'900ms, true}}, TakesKeys, 11s, OurDoing, GiveBack},
        {"he switches to it", Always, {{SwitchingShortcut, 10'900ms}}, TakesKeys, 11s, OurDoing, Pass},
        {"he saves what he writes", Always, {{Shortcut, 10'900ms}}, TakesKeys, 11s, OurDoing, GiveBack},
        {"a shortcut of his opens it", Always, {{Letter, 10'500ms}, {Shortcut, 10'900ms}}, TakesKeys, 11s, 0, Pass},
        {"a shortcut of his opened something, and he writes on", Always, {{Shortcut, 10'800ms}, {Letter, 10'900ms}}, IsTypedInto, 11'500ms, 0, GiveBack},
        {"a command of his opens it", Always, {{Letter, 10'800ms}, {Return, 10'900ms}}, IsTypedInto, 11'500ms, 0, Pass},
        {"he has sent off a line and begins the next", Always, {{Letter, 10'800ms}, {Return, 10'900ms}}, IsTypedInto, 11'200ms, 0, GiveBack},
        {"a password is asked for while he writes", Always, {{Letter, 10'900ms}}, IsTypedInto, 11'500ms, 0, GiveBack},
        {"a password is asked for in a pause", Always, {{Letter, 10'500ms}}, TakesKeys, 12s, 0, Hold},
        {"he types the password", Always, {{Letter, 10'500ms}}, IsTypedInto, 13s, 0, Pass},
        {"the place where he wrote is gone", Always, {}, TakesKeys, 11s, OurDoing | isGone, Hold},
        {"the place is gone, and he types", Always, {}, IsTypedInto, 11s, OurDoing | isGone, Pass},
    };
    for (const auto &[story, stay, pressed, event, at, facts, verdict] : cases) {
        KeyGuardRules rules(stay);
        for (const auto &[press, time, isInOurs] : pressed)
            rules.hearPress(press, isInOurs, time);
        const auto takenAt = event == IsTypedInto ? std::optional<KeyGuardRules::Time>(11s) : std::nullopt;
        EXPECT_EQ(KeyGuardRules::verdict(event, (facts ^ HasPlace) | rules.facts(10s, takenAt, at)), verdict) << story;
    }
}

TEST(KeyGuardRules, tellWhetherHeWaitsForAWindow)
{
    const struct { KeyGuardRules::Press last; bool isWaiting, isSurely; } cases[] = {
        {Letter, false, false}, {Return, true, false}, {Click, true, false}, {Shortcut, true, true}, {Button, true, true}};
    for (const auto &[last, isWaiting, isSurely] : cases) {
        KeyGuardRules rules(Always);
        rules.hearPress(last, false, 10s);
        EXPECT_EQ(rules.isWaiting(true), isWaiting) << int(last);
        EXPECT_EQ(rules.isWaiting(false), isSurely) << int(last);
    }
}
