#include "Language/Utterance.h"

#include "Support.h"

using namespace Qt::StringLiterals;

/// "order: fix it | denial: not the tests"
static QString clausesOf(const QString &said)
{
    static constexpr QLatin1StringView senses[] = {"order"_L1, "question"_L1, "denial"_L1, "statement"_L1};
    QStringList clauses;
    for (const auto &[sense, text] : Utterance(said).clauses())
        clauses << u"%1: %2"_s.arg(senses[int(sense)], text);
    return clauses.join(" | "_L1);
}

TEST(Utterance, tellsOrdersFromWhatIsAskedDeniedOrTold)
{
    const struct
    {
        QString said, clauses;
    } cases[] = {
        {u"Did it add the tests?"_s, u"question: Did it add the tests"_s},
        {u"Why does the type check fail?"_s, u"question: Why does the type check fail"_s},
        {u"Hey Vessa, could you fix the parser?"_s, u"order: fix the parser"_s},
        {u"Fix the parser but don't touch its tests"_s, u"order: Fix the parser | denial: don't touch its tests"_s},
        {u"It crashes when I press Save. Open the log and read it."_s,
         u"statement: It crashes when I press Save | order: Open the log | order: read it"_s},
        {u"Why not open the log?"_s, u"order: open the log"_s},
        {u"Show me how to open a file"_s, u"question: Show me how to open a file"_s},
    };
    for (const auto &[said, clauses] : cases)
        EXPECT_EQ(clausesOf(said), clauses);
}

TEST(Utterance, aPhraseTakesTheWholeRequest)
{
    static const Phrase status[] = {u"[show] [me] git status"};
    for (const QString &said : {u"Hey Vessa, could you show me git status, please?"_s, u"git status thanks"_s,
                                u"Ok so just git status!"_s})
        EXPECT_TRUE(Utterance(said).takenBy(status)) << said.toStdString();
    for (const QString &said : {u"why is my git status so slow"_s, u"git status and then push"_s})
        EXPECT_FALSE(Utterance(said).takenBy(status)) << said.toStdString();
    EXPECT_TRUE(Utterance(u"Marvin, git status"_s, u"Marvin"_s).takenBy(status));
}

TEST(Utterance, anOrderLosesOnlyItsCourtesy)
{
    const std::pair<QString, QString> cases[] = {
        {u"Hey, could you fix the parser?"_s, u"fix the parser?"_s}, {u"ok please commit"_s, u"commit"_s},
        {u"OK button is too small"_s, u"OK button is too small"_s}, {u"hi-res icons are missing"_s, u"hi-res icons are missing"_s},
        {u"Hey fix it real quick"_s, u"Hey fix it"_s}};
    for (const auto &[said, order] : cases)
        EXPECT_EQ(Utterance::withoutFillers(said), order);
}

TEST(Utterance, tellsToWhichAgentItSpeaks)
{
    const struct
    {
        QString said, agent;
        bool isNew;
        QString place;
    } cases[] = {
        {u"Tell the Codex in rust to run its tests"_s, u"Codex"_s, false, u"rust to run its tests"_s},
        {u"hey Vessa, tell a new Claude in mill to mend the gate"_s, u"Claude"_s, true, u"mill to mend the gate"_s},
        {u"Mend the gate in a new Claude session in mill"_s, u"Claude"_s, true, u"mill"_s},
        {u"give this to a second Claude"_s, u"Claude"_s, true, {}},
        {u"Have another Codex review the diff"_s, u"Codex"_s, true, {}},
        {u"have Codex write another Codex client"_s, u"Codex"_s, false, {}},
        {u"let another one do it"_s, {}, true, {}},
        {u"open one more Claude in mill and let it look"_s, u"Claude"_s, true, u"mill and let it look"_s},
        {u"start Codex in a new tab in mill"_s, u"Codex"_s, true, u"mill"_s},
        {u"Merge them in one commit, then ask Claude Code to push"_s, u"Claude Code"_s, false, {}},
        {u"Codex, fix what Claude broke"_s, u"Codex"_s, false, {}},
        {u"tell Cursor to go on"_s, u"Cursor"_s, false, {}},
    };
    for (const auto &[said, agent, isNew, place] : cases) {
        const Utterance::Addressee found = Utterance(said).addressee().value_or(Utterance::Addressee());
        EXPECT_EQ(std::tuple(found.agent, found.isNew, found.place), std::tuple(agent, isNew, place)) << said.toStdString();
    }
    for (const QString &said : {u"let the cursor blink"_s, u"fix what Claude broke"_s, u"write the codex of conduct"_s,
                                u"use a new Claude key"_s, u"round pi to two digits"_s})
        EXPECT_FALSE(Utterance(said).addressee()) << said.toStdString();
}
