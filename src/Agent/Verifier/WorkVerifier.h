#pragma once

#include "Language/TurnAnswer.h"
#include "Language/Utterance.h"
#include "Platform/Cases.h"
#include "Voice/Brains/OrchestratorBrainScope.h"

#include <QCoroTask>
#include <QJsonObject>
#include <QStringList>

#include <stop_token>

/// A second opinion on a finished turn, from a judge that did not write it.
namespace WorkVerifier {

enum class Grade { Pass, NeedsWork, Fail, Skip };
CASES(Grade, {Pass, u"pass", u"PASS"}, {NeedsWork, u"needs_work", u"NEEDS WORK"}, {Fail, u"fail", u"FAIL"},
      {Skip, u"skip", u"SKIP"})

enum class Depth { Light, Standard, Hard };
CASES(Depth, {Light, u"light"}, {Standard, u"standard"}, {Hard, u"hard"})

/// The turn that is judged.
struct Work
{
    QString userText;
    QString reply;
    QStringList tools;
    std::optional<QString> skillId;
    std::optional<QString> ownWords = {}; ///< the user's, if `userText` also has the page beneath the companion
};

struct Verdict
{
    Grade grade = Grade::Skip;
    QString summary;
    QStringList findings;
    QString agent;
    QStringList checked;
    Depth depth = Depth::Standard;

    bool operator==(const Verdict &) const = default;

    QString inspectorLine() const;
    QJsonObject jsonObject() const;
};

bool shouldAutoVerify(const Work &work);
/// "Is your answer correct?" judges the one before it. "Verify that" may mean an agent's work, and is the brain's.
bool isAboutLastAnswer(const Utterance &said);
/// "Write the sum, and double-check your answer": the answer to come is to be judged.
bool userAskedToVerify(const Utterance &said);
bool isHudEvidenceReadPrompt(const QString &userText);
Depth blastRadius(const Work &work);

/// A judge that can't be reached gives the grade `Skip`.
[[nodiscard]] QCoro::Task<Verdict> verify(Work work, std::stop_token stop = {},
                                          OrchestratorBrainScope::Snapshot brain = OrchestratorBrainScope::effective());
std::optional<Verdict> parseVerdictJSON(const QString &text, const QString &agent);

TurnAnswer merge(TurnAnswer answer, const Verdict &verdict);
/// The verdict as the chat shows it.
QString chatBlock(const Verdict &verdict);
/// Takes out a verdict that a brain has written itself, as it has seen others in the chat.
QString stripChatBlock(const QString &text);

enum class Surfaced { No, Yes };
void emitTrace(const Work &work, const Verdict &verdict, Surfaced surfaced);

} // namespace WorkVerifier
