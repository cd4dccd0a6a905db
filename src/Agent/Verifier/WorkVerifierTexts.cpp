#include "Agent/Verifier/WorkVerifier.h"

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
    VerdictLog() : TraceFile(u"/tmp/brillhaven-verify.log"_s, Keeps::Recent) {}
};

QString speakLine(const Verdict &verdict)
{
    return u"Verification (%1): %2 — %3"_s.arg(Cases::rawValue(verdict.depth), Cases::label(verdict.grade).toLower(),
                                               verdict.summary);
}

QString chatBlock(const Verdict &verdict)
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

QString withSpokenNote(QString reply, const QString &note)
{
    // The words may stand on the line after their label, but the next label is none of them.
    static const Expression speak(uR"((?im)^\s*SPEAK\s*:(?:\s*+(?!CHAT\s*:)(.+)$|\h*))");
    const QRegularExpressionMatch found = speak->match(reply);
    const QString spoken = found.capturedLength(1) > 0 ? found.captured(1) + u' ' + note : note;
    return reply.replace(found.capturedStart(), found.capturedLength(), "SPEAK: "_L1 + spoken);
}

} // namespace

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

QString WorkVerifier::merge(const QString &reply, const Verdict &verdict)
{
    static const Expression speakLabel(uR"((?im)^\s*SPEAK\s*:)");
    static const Expression chatLabel(uR"((?im)^\s*CHAT\s*:)");
    if (verdict.grade == Grade::Skip)
        return reply;
    const bool needsSpokenNote = verdict.grade != Grade::Pass;
    if (!reply.contains(speakLabel)) {
        const QString note = needsSpokenNote ? u"SPEAK: %1\nCHAT:\n"_s.arg(speakLine(verdict)) : QString();
        return reply.trimmed() + "\n\n"_L1 + note + chatBlock(verdict);
    }
    const QString text = needsSpokenNote ? withSpokenNote(reply, Text::first(speakLine(verdict), 90)) : reply;
    if (!text.contains(chatLabel))
        return text + "\nCHAT:\n"_L1 + chatBlock(verdict);
    return text.trimmed() + "\n\n"_L1 + chatBlock(verdict);
}

QString WorkVerifier::stripChatBlock(const QString &text)
{
    static const Expression heading(uR"((?m)^(?:\s*Verification\s*·|#{1,3}\s*Verification\b))");
    const qsizetype start = text.indexOf(heading);
    return start < 0 ? text : text.first(start).trimmed();
}

/// Redacted first: the beginning of a key that a cut has left would no longer be known for one.
static QString traced(const QString &text, qsizetype characters)
{
    return Text::first(SecretText::redacted(text), characters);
}

void WorkVerifier::emitTrace(const Work &work, const Verdict &verdict, Surfaced surfaced)
{
    Platform &platform = Platform::current();
    Verdict printed = verdict;
    printed.summary = SecretText::redacted(verdict.summary);
    for (QString &finding : printed.findings)
        finding = SecretText::redacted(finding);
    QJsonObject record = printed.jsonObject();
    record.insert("at"_L1, platform.clock->now().toString(Qt::ISODate));
    record.insert("tools"_L1, Json::from(work.tools));
    record.insert("skill"_L1, work.skillId.value_or(QString()));
    record.insert("surfaced"_L1, surfaced == Surfaced::Yes);
    record.insert("user"_L1, traced(work.userText, 240));
    record.insert("reply"_L1, traced(work.reply, 240));

    log(u"[VerifyTrace] %1 · %2 · surfaced=%3 · %4"_s.arg(
        Cases::rawValue(verdict.grade), Cases::rawValue(verdict.depth),
        surfaced == Surfaced::Yes ? u"true"_s : u"false"_s, Text::first(printed.summary, 100).simplified()));
    platform.shared<VerdictLog>().append(QString::fromUtf8(Json::text(record)));
}
