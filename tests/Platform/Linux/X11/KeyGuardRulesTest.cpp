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
        {"nobody writes, and he waits for it", WhileWriting, {}, TakesKeys, 11s, HasPlace, Hold},
        {"he types at once, before he can have seen it", WhileWriting, {}, IsTypedInto, 11'200ms, HasPlace, GiveBack},
        {"he has seen it, and types", WhileWriting, {}, IsTypedInto, 11'500ms, HasPlace, Pass},
        {"an agent's window has them, and he writes on where he was", UntilWriting, {}, IsTypedInto, 11'500ms, HasPlace, GiveBack},
        {"an agent's window has them, and he has turned to it", UntilWriting, {{Button, 11'200ms}}, IsTypedInto, 11'500ms, HasPlace, Pass},
        {"he has begun to write", WhileWriting, {{Letter, 10'500ms}}, TakesKeys, 11s, HasPlace, GiveBack},
        {"he wrote long ago, and may look up from it", WhileWriting, {{Letter, 10'500ms}}, TakesKeys, 60s, HasPlace, GiveBack},
        {"it is none of his", Always, {}, TakesKeys, 11s, HasPlace, GiveBack},
        {"it is none of his, however long he looks at it", Always, {}, IsTypedInto, 60s, HasPlace, GiveBack},
        {"he clicks it", Always, {{Letter, 10'500ms}, {Button, 10'900ms}}, TakesKeys, 11s, HasPlace, Pass},
        {"he clicked something long before", Always, {{Button, 10'100ms}}, TakesKeys, 12s, HasPlace, GiveBack},
        {"he clicked before it was there", Always, {{Button, 9'900ms}}, TakesKeys, 10'100ms, HasPlace, GiveBack},
        {"he clicks a button of ours", Always, {{Button, 10'900ms, true}}, TakesKeys, 11s, HasPlace, GiveBack},
        {"he switches to it", Always, {{SwitchingShortcut, 10'900ms}}, TakesKeys, 11s, HasPlace, Pass},
        {"he saves what he writes", Always, {{Shortcut, 10'900ms}}, TakesKeys, 11s, HasPlace, GiveBack},
        {"he has started it", Always, {{Letter, 10'900ms}}, TakesKeys, 11s, HasPlace | StartedByHim, Pass},
        {"the place where he wrote is gone", Always, {}, TakesKeys, 11s, 0, Hold},
        {"the place is gone, and he types", Always, {}, IsTypedInto, 11s, 0, Pass},
        {"a password is asked for while he writes", Always, {{Letter, 10'500ms}}, TakesKeys, 11s, HasPlace | Foreign, GiveBack},
        {"a password is asked for in a pause", Always, {{Letter, 10'500ms}}, TakesKeys, 12s, HasPlace | Foreign, Hold},
        {"he types the password", Always, {{Letter, 10'500ms}}, IsTypedInto, 13s, HasPlace | Foreign, Pass},
        {"he has opened it", Always, {{Letter, 10'500ms}}, TakesKeys, 11s, HasPlace | OpenedByHim, Pass},
    };
    for (const auto &[story, stay, pressed, event, at, facts, verdict] : cases) {
        KeyGuardRules rules(stay);
        for (const auto &[press, time, isInOurs] : pressed)
            rules.hearPress(press, isInOurs, time);
        const auto takenAt = event == IsTypedInto ? std::optional<KeyGuardRules::Time>(11s) : std::nullopt;
        EXPECT_EQ(KeyGuardRules::verdict(event, facts | rules.facts(10s, takenAt, at)), verdict) << story;
    }
}

TEST(KeyGuardRules, tellWhatOpensAWindow)
{
    KeyGuardRules rules(Always);
    rules.hearPress(Shortcut, false, 10s);
    EXPECT_TRUE(rules.isOpening(11s));
    rules.hearPress(Letter, false, 11s);
    EXPECT_FALSE(rules.isOpening(11s)) << "he writes on";
}
