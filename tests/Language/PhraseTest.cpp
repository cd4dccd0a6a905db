#include "Language/Phrase.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(Phrase, takesSentencesAsTheyAreWrittenDown)
{
    static const Phrase specs(u"(show|tell) [me] [the|my|this] {machine} specs [again]");
    static const Phrase dirty(u"what('s| is) [still] (dirty|uncommitted) [in {project}]");
    static const Phrase timer(u"[start] [a|the] timer[s] for {length} !(hours)");
    static const Phrase press(u"press !(release|the kit) {what:2}");
    static const Phrase site(u"my web-site … (broken|down)");
    static const Phrase trip(u"(flight[s]|to|one-way|one|any-time|any|{weekday})*");
    static const Phrase note(u"note ?(buy|call) {what}");
    const struct
    {
        const Phrase &phrase;
        QString text;
        bool isTaken;
    } cases[] = {
        {specs, u"Show me my laptop specs again!"_s, true},
        {specs, u"tell computer specs"_s, true},
        {specs, u"show memory specs"_s, false},
        {specs, u"showme my mac specs"_s, false},
        {specs, u"please show me my mac specs"_s, false},
        {dirty, u"What’s still dirty?"_s, true},
        {dirty, u"what is uncommitted in payments api"_s, true},
        {dirty, u"what dirty"_s, false},
        {dirty, u"whats dirty"_s, false},
        {timer, u"timers, for 5 minutes"_s, true},
        {press, u"press Send order"_s, true},
        {press, u"press release"_s, false},
        {press, u"press the kit"_s, false},
        {press, u"press the red button now"_s, false},
        {site, u"my website is completely broken"_s, true},
        {site, u"my web site down"_s, true},
        {site, u"my web-site downtown"_s, false},
        {trip, u"flights any time to, Friday one way"_s, true},
        {trip, u"flights to oneself"_s, false},
        {note, u"note: call Ann"_s, true},
        {note, u"note the callers"_s, false},
    };
    for (const auto &[phrase, text, isTaken] : cases)
        EXPECT_EQ(bool(phrase.whole(text)), isTaken) << text.toStdString();
    EXPECT_EQ(dirty.whole(u"what is dirty in payments api?"_s).words("project"_L1), u"payments api"_s);
    EXPECT_EQ(dirty.whole(u"what is dirty"_s).words("project"_L1), QString());
    EXPECT_EQ(note.whole(u"note: call Ann"_s).words("what"_L1), u"call Ann"_s);
}

TEST(Phrase, isFoundAsWholeWords)
{
    static const Phrase phrase(u"open {agent}");
    EXPECT_EQ(phrase.in(u"and then open Codex in mill"_s).words("agent"_L1), u"Codex"_s);
    EXPECT_FALSE(phrase.in(u"reopen codex"_s));
    EXPECT_FALSE(phrase.in(u"open codexes"_s));
    EXPECT_TRUE(phrase.atStart(u"Open claude, please"_s));
    EXPECT_FALSE(phrase.atStart(u"please open claude"_s));
}
