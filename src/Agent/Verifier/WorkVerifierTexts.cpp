/*
 * Turns a verdict into the texts that others see: a line for the inspector, JSON, a block for the
 * chat, a spoken note and a trace. `merge` adds the block and the note to an answer, depending on
 * the grade. `stripChatBlock` finds blocks by the shape that `chatBlock` gives them, so a change
 * to the heading or the bullets must be made in both. `emitTrace` writes a redacted copy to the
 * log and to a file.
 */
#include "Agent/Verifier/WorkVerifier.h"

#include "Language/CodeFences.h"
#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Platform/Text.h"
#include "Safety/SecretText.h"

using namespace Qt::StringLiterals;
using namespace WorkVerifier;

namespace {

struct VerdictLog : TraceFile
{
    VerdictLog() : TraceFile(u"/tmp/brillhaven-verify.log"_s) {}
};

// For example "Verification (hard): needs work — No test was run".
QString speakLine(const Verdict &verdict)
{
    return u"Verification (%1): %2 — %3"_s.arg(Cases::rawValue(verdict.depth), Cases::label(verdict.grade).toLower(),
                                               verdict.summary);
}

} // namespace

// Uses the raw values, such as "needs_work · hard", where the chat block has the label "NEEDS
// WORK". With a blank summary the dash is left out as well.
QString Verdict::inspectorLine() const
{
    const QString head = u"%1 · %2"_s.arg(Cases::rawValue(grade), Cases::rawValue(depth));
    const QString text = Text::first(summary.trimmed(), 140);
    return text.isEmpty() ? head : u"%1 — %2"_s.arg(head, text);
}

QJsonObject Verdict::jsonObject() const
{
    return {{"grade"_L1, Cases::rawValue(grade)},  {"depth"_L1, Cases::rawValue(depth)}, {"summary"_L1, summary},
            {"findings"_L1, Json::from(findings)}, {"checked"_L1, Json::from(checked)},  {"agent"_L1, agent}};
}

// Gives at least three lines: heading, summary and the agent. The heading of the findings appears
// only if there are some.
QString WorkVerifier::chatBlock(const Verdict &verdict)
{
    QStringList lines{u"## Verification · %1 · %2"_s.arg(Cases::label(verdict.grade), Cases::rawValue(verdict.depth)),
                      u"• "_s + verdict.summary};
    if (!verdict.findings.isEmpty())
        lines << u"### Findings"_s;
    for (const QString &finding : verdict.findings)
        lines << u"• "_s + finding;
    if (verdict.checked.isEmpty())
        lines << u"• Agent: "_s + verdict.agent;
    else
        lines << u"• Checked: %1 · agent %2"_s.arg(verdict.checked.join(", "_L1), verdict.agent);
    return lines.join(u'\n');
}

// Skip leaves the answer as it was, Pass adds the block below it, and the other grades are spoken
// too.
TurnAnswer WorkVerifier::merge(TurnAnswer answer, const Verdict &verdict)
{
    if (verdict.grade == Grade::Skip)
        return answer;
    answer.below = chatBlock(verdict);
    if (verdict.grade == Grade::Pass)
        return answer;
    const QString note = speakLine(verdict);
    // After other speech the note is cut to 90 characters; if it is all there is to say, it is
    // spoken whole.
    answer.spoken = answer.spoken.isEmpty() ? note : answer.spoken + u' ' + Text::first(note, 90);
    return answer;
}

// The hashes of the heading are optional, and the block goes on over bullets, blank lines and a
// Findings heading up to the first ordinary line. The possessive quantifiers (`*+`) give nothing
// back, which keeps long texts from causing much backtracking.
QString WorkVerifier::stripChatBlock(const QString &text)
{
    // "## Verification · PASS · light", with the list below it.
    static const Expression block(uR"((?m)^#{0,3}[ \t]*+Verification[ \t]*+·[ \t]*+(?:PASS|NEEDS WORK|FAIL|SKIP)\b.*+)"
                                  uR"((?:\n(?:[ \t]*+[-•*][ \t].*+|#{1,3}[ \t]*+Findings.*+|[ \t]*+$))*+)");
    // A cheap way out before the expression runs. The text comes back untrimmed here, unlike at
    // the end.
    if (!text.contains("Verification"_L1))
        return text;
    QString kept = text;
    for (auto found = block->match(kept); found.hasMatch();) {
        const qsizetype start = found.capturedStart();
        CodeFences fences;
        // Called for its effect on `fences`: all lines before the match are replayed to learn
        // whether it lies in an open code fence.
        for (const QStringView line : QStringView(kept).first(start).tokenize(u'\n'))
            fences.isFence(line);
        if (!fences.isOpen())
            kept.remove(start, found.capturedLength());
        // After a removal the rest has moved up to `start`, so the search goes on there. A fenced
        // block stays, and the search must pass its end or it would find the same block for ever.
        found = block->match(kept, fences.isOpen() ? found.capturedEnd() : start);
    }
    return kept.trimmed();
}

void WorkVerifier::emitTrace(const Work &work, const Verdict &verdict, Surfaced surfaced)
{
    Platform &platform = Platform::current();
    // The summary and findings are redacted in a copy, from which both the record and the log line
    // are made; the caller's verdict keeps its words.
    Verdict printed = verdict;
    printed.summary = SecretText::redacted(verdict.summary);
    for (QString &finding : printed.findings)
        finding = SecretText::redacted(finding);
    QJsonObject record = printed.jsonObject();
    record.insert("at"_L1, platform.clock->now().toString(Qt::ISODate));
    record.insert("tools"_L1, Json::from(work.tools));
    record.insert("skill"_L1, work.skillId.value_or(QString()));
    record.insert("surfaced"_L1, surfaced == Surfaced::Yes);
    record.insert("user"_L1, SecretText::redactedBeginning(work.userText, 240));
    record.insert("reply"_L1, SecretText::redactedBeginning(work.reply, 240));

    // `simplified` turns line breaks in the summary into spaces, which keeps the entry on one
    // line.
    log(u"[VerifyTrace] %1 · %2 · surfaced=%3 · %4"_s.arg(
        Cases::rawValue(verdict.grade), Cases::rawValue(verdict.depth),
        surfaced == Surfaced::Yes ? u"true"_s : u"false"_s, Text::first(printed.summary, 100).simplified()));
    platform.shared<VerdictLog>().append(QString::fromUtf8(Json::text(record)));
}
