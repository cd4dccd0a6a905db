#include "Agent/Approval/IslandConfirmPolicy.h"

#include "Support.h"

using namespace Qt::StringLiterals;
using IslandConfirmPolicy::Speech;

TEST(IslandConfirmPolicy, takesOnlyAWholeAnswerForYesOrNo)
{
    const std::pair<Speech, QStringList> cases[] = {
        {Speech::Approve, {u"Yes"_s, u" Yes, go ahead. "_s, u"ok, do it please"_s, u"ja, bitte"_s, u"Approved!"_s, u"Ja, mach das"_s, u"sounds good"_s, u"sure, why not"_s,
                          u"Absolutely!"_s, u"yes, I do"_s, u"no problem, go ahead"_s, u"ja, gerne"_s, u"oui"_s,
                          u"yes, I'm sure"_s, u"Alright"_s, u"jo, auf jeden Fall"_s, u"that's fine"_s, u"thats fine"_s, u"Fine by me"_s, u"looks good to me"_s, u"Perfect, go ahead"_s, u"yes, if you like"_s, u"das passt so"_s}},
        {Speech::Deny,
         {u"no"_s, u"No no no!"_s, u"Don’t do it"_s, u"yes... no, stop"_s, u"Not the release branch!"_s, u"no way"_s,
          u"not now"_s, u"wait"_s, u"Wait a second, not that one"_s, u"I said no!"_s, u"don't push that to main"_s,
          u"of course not"_s, u"nein, auf keinen Fall"_s, u"hmm, rather not"_s, u"I've changed my mind, sorry"_s,
          u"I don't want that"_s, u"bitte nicht"_s, u"mach das lieber nicht"_s, u"schick das nicht"_s, u"ok, non merci"_s, u"n"_s, u"nö, noch nicht"_s, u"warte mal"_s, u"scratch that"_s, u"No, stop it, ok?"_s}},
        {Speech::Instead,
         {u"no, take the other branch"_s, u"no use b.txt"_s, u"not the release branch but dev"_s,
          u"don't push, just commit"_s, u"don't push it but commit"_s, u"write it to b.txt instead"_s, u"send it to Ann"_s, u"could you write it to b.txt instead?"_s,
          u"yes, but only in lantern"_s, u"I don't want tabs in there"_s}},
        {Speech::Unclear,
         {u"yes, later"_s, u"ok, but only when the tests are green"_s, u"that's fine, in ten minutes"_s, u"ja, später"_s}},
        {Speech::None,
         {u""_s, u"yes I think so"_s, u"yes but why does it do that"_s, u"yes and then run the tests"_s, u"I'm fine"_s, u"Great!"_s, u"later"_s, u"no problem"_s, u"send it now"_s, u"not sure"_s,
          u"hold on, what would it do?"_s, u"why there and not in b.txt instead?"_s, u"can I use oat milk instead?"_s, u"Are there cheaper ones instead?"_s, u"stop the server"_s, u"I don't know"_s, u"don't worry, it is fine"_s, u"what does it do?"_s,
          u"okra"_s, u"nothing"_s, u"why not?"_s, u"sure?"_s, u"yes "_s.repeated(60) + u"but"_s}},
    };
    for (const auto &[speech, answers] : cases) {
        for (const QString &answer : answers)
            EXPECT_EQ(IslandConfirmPolicy::speechDecision(answer), speech) << answer.toStdString();
    }
}

TEST(IslandConfirmPolicy, aYesMayBeInTheWordsOfTheQuestion)
{
    const QString sends = u"Send this to Codex in lantern?"_s, stops = u"Stop what Claude in lantern is doing?"_s,
                  cancels = u"Cancel a timer or reminder?"_s;
    const struct { QString question, answer; Speech meant; } cases[] = {
        {sends, u"Yes, send it to Codex."_s, Speech::Approve},
        {sends, u"tell Codex in lantern"_s, Speech::Approve},
        {sends, u"ja, schick es"_s, Speech::Approve},
        {sends, u"just send it"_s, Speech::Approve},
        {sends, u"send it to Claude"_s, Speech::Instead},
        {sends, u"yes, to Codex"_s, Speech::Approve},
        {sends, u"Yes, the one in lantern."_s, Speech::Approve},
        {sends, u"yes, to Claude"_s, Speech::Instead},
        {sends, u"yes, to codecs"_s, Speech::Unclear}, // as a recognizer hears it
        {sends, u"yes, send it tomorrow"_s, Speech::Unclear},
        {sends, u"don't send it"_s, Speech::Deny},
        {sends, u"send it to Codex?"_s, Speech::None},
        {sends, u"Codex"_s, Speech::None},
        {sends, u"tell me"_s, Speech::None},
        {sends, u"ask me then"_s, Speech::None},
        {sends, u"pass"_s, Speech::None},
        {sends, u"yes, send it to both"_s, Speech::Unclear},
        {sends, u"schick das nicht"_s, Speech::Deny},
        {stops, u"yes, stop it"_s, Speech::Approve},
        {stops, u"stop Claude"_s, Speech::Approve},
        {stops, u"stop it"_s, Speech::Approve},
        {stops, u"kill it, please"_s, Speech::Approve},
        {stops, u"Stop!"_s, Speech::Unclear}, // Claude, or the question?
        {stops, u"Stop that, it's wrong"_s, Speech::Unclear},
        {stops, u"Looks good"_s, Speech::Unclear}, // what Claude is doing?
        {stops, u"sounds good"_s, Speech::Approve},
        {stops, u"go on"_s, Speech::Deny},
        {stops, u"let him finish"_s, Speech::Deny},
        {stops, u"keep it running"_s, Speech::Deny},
        {stops, u"ok what is Claude doing"_s, Speech::None},
        {cancels, u"cancel"_s, Speech::Unclear},
        {cancels, u"cancel the reminder"_s, Speech::Approve},
        {cancels, u"yes, cancel it"_s, Speech::Approve},
        {u"Do this in your browser?"_s, u"do not do it"_s, Speech::Deny},
        {u"Add this event to your calendar?"_s, u"yes, put it in my calendar"_s, Speech::Approve},
        {u"Write this file?"_s, u"no, save it as b.txt"_s, Speech::Instead},
        {u"Open a coding agent?"_s, u"start it"_s, Speech::Approve},
        {u"Open a coding agent?"_s, u"start the tests"_s, Speech::None},
    };
    for (const auto &[question, answer, meant] : cases)
        EXPECT_EQ(IslandConfirmPolicy::speechDecision(answer, question), meant) << answer.toStdString();
}

TEST(IslandConfirmPolicy, knowsWhetherTheBrainAsksWhatTheCardAsks)
{
    const IslandConfirm card{.question = u"Send this to Codex in lantern?"_s, .detail = u"Fix the failing test"_s};
    for (const char *same : {"May I", "Shall I send that to Codex", "Shall I send it again", "The order is ready. Should I go ahead and send it", "Do you want me to tell Codex to fix the failing test",
                             "Ok", "Send it to Codex", "Is that okay with you", "Soll ich das an Codex schicken", "Möchtest du, dass ich es abschicke"})
        EXPECT_TRUE(IslandConfirmPolicy::asksTheSame(card, QString::fromUtf8(same))) << same;
    for (const char *other : {"Shall I send that to Claude", "Shall I explain it", "Should I wait", "Shall I cancel it", "Shall I not send it",
                              "Shall I send it to Codex or do you want to change it", "Which one", "Send it to Claude", "To whom should I send it", "Did you mean Codex"})
        EXPECT_FALSE(IslandConfirmPolicy::asksTheSame(card, QString::fromUtf8(other))) << other;
}
