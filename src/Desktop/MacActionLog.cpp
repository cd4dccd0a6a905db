#include "Desktop/MacActionLog.h"

#include "Desktop/AccessibilityGate.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"
#include "Safety/SecretText.h"

using namespace Qt::StringLiterals;

constexpr qsizetype keptTokens = 32;

namespace {

struct State
{
    std::mutex lock;
    QStringList turnTokens;
    TraceFile file{u"/tmp/brillhaven-mac-actions.log"_s};
};

} // namespace

QString MacActionLog::line(const MacActionResult &result, qint64 durationMs, bool axTrusted)
{
    return u"action=%1 status=%2 ms=%3 axTrusted=%4 evidence={%5} recovery=%6 detail=%7"_s
        .arg(result.action, Cases::rawValue(result.status), QString::number(durationMs),
             axTrusted ? "true"_L1 : "false"_L1, result.evidenceText(u','), result.recovery.value_or(u"-"_s),
             SecretText::redactedBeginning(result.detail, 200))
        .replace(u'\n', u' '); // in the evidence too: a folder's name must not forge a line
}

void MacActionLog::emit(const MacActionResult &result, qint64 durationMs, std::optional<bool> axTrusted)
{
    Platform &platform = Platform::current();
    State &state = platform.shared<State>();
    const QString text = line(result, durationMs, axTrusted ? *axTrusted : AccessibilityGate::isTrusted());
    // Titles, paths and addresses are the user's words: only the private file gets them.
    log(QString("[MacAction] "_L1 + text.section(" evidence={"_L1, 0, 0)));
    state.file.append(platform.clock->now().toString(Qt::ISODate) + u' ' + text);

    const std::scoped_lock lock(state.lock);
    state.turnTokens << result.traceToken();
    if (state.turnTokens.size() > keptTokens)
        state.turnTokens.removeFirst();
}

QString MacActionLog::drainTurnTokens()
{
    State &state = Platform::current().shared<State>();
    const std::scoped_lock lock(state.lock);
    return state.turnTokens.isEmpty() ? u"-"_s : std::exchange(state.turnTokens, {}).join(u'+');
}
