/*
 * Writes one line of key=value pairs per turn, in two versions that line() builds: emit prints the
 * one without the user's words and appends the other, with the time before it, to the log file.
 */
#include "Agent/Intent/OrchestratorTrace.h"

#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Safety/SecretText.h"

using namespace Qt::StringLiterals;

namespace {

struct TurnLog : TraceFile
{
    TurnLog() : TraceFile(u"/tmp/brillhaven-orchestrator.log"_s) {}
};

} // namespace

// An empty list would leave nothing after the equals sign.
static QString orDash(const QString &text)
{
    return text.isEmpty() ? u"-"_s : text;
}

// Spaces part the pairs, so lists are joined by a plus: two tools give tools=a+b. A confidence of
// 0.456 is written as 0.46.
QString OrchestratorTrace::line() const
{
    const auto word = [](bool flag) { return flag ? u"true"_s : u"false"_s; };
    QStringList parts{
        u"[OrchestratorTrace]"_s,
        "route="_L1 + Cases::rawValue(route),
        "kinds="_L1 + orDash(kinds.join(u'+')),
        "actions="_L1 + orDash(actions.join(u'+')),
        "superFast="_L1 + word(superFast),
        "thin="_L1 + word(thinHotBrief),
        "tools="_L1 + orDash(toolsUsed.join(u'+')),
        "macActions="_L1 + orDash(macActions),
        "engine="_L1 + engine,
        "ms="_L1 + QString::number(ms),
        "voice="_L1 + word(fromVoice),
        "conf="_L1 + QString::number(confidence, 'f', 2),
        "stt="_L1 + OutsideText::oneLine(SecretText::redactedBeginning(sttPreview, 80)),
    };
    if (missedHands)
        parts << u"missedHands=1"_s;
    // A dash is the default and means none, so the pair is left out.
    if (skillId != "-"_L1)
        parts << "skill="_L1 + skillId;
    if (skillHands != "-"_L1)
        parts << "hands="_L1 + skillHands;
    return parts.join(u' ');
}

void OrchestratorTrace::emit(const OrchestratorTrace &trace)
{
    // Works on a copy, because the file below still gets the beginning of the text, redacted and
    // on one line.
    OrchestratorTrace printed = trace;
    printed.sttPreview = u"(%1 chars)"_s.arg(Text::count(trace.sttPreview));
    log(printed.line());

    Platform &platform = Platform::current();
    platform.shared<TurnLog>().append(platform.clock->now().toString(Qt::ISODate) + u' ' + trace.line());
}
