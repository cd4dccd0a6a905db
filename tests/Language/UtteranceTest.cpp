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
