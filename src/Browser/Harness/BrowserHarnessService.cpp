/*
 * Runs one browser task through the outside program browser-harness and turns what it prints into
 * a MacActionResult. runTask() passes a row of gates in order: unlocked, task not empty, confirmed
 * if destructive, program found. Only then does runHarness() choose a debugging address, put the
 * task in front of the bundled Python script and start the process, after which report() sorts the
 * output into Ok or Partial. The program lookup, the reading of the script and the check of who
 * owns the ports go through Background::ResultOf. The debug log lies in the dot folder, which
 * runTask() creates before it writes there.
 */
#include "Browser/Harness/BrowserHarnessService.h"

#include "Browser/Harness/BrowserHarnessPolicy.h"
#include "Desktop/Harness/HarnessBinaryLookup.h"
#include "Desktop/Harness/HarnessRun.h"
#include "Platform/Background.h"
#include "Platform/Network/Http.h"
#include "Platform/Network/LoopbackPort.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/TraceFile.h"
#include "Platform/Text.h"
#include "Safety/SecretText.h"
#include "Settings/ToolSettings.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using enum MacActionResult::Status;

namespace {

constexpr quint16 devToolsPorts[] = {9222, 9229, 9333};

// Reached through Platform::shared, so the path is worked out from the current platform when the
// object is built.
struct DebugLog
{
    TraceFile file{Platform::current().folders.dotFolder() + "/browser-harness-debug.log"_L1};
};

void debugLog(const QString &message)
{
    Platform &platform = Platform::current();
    platform.shared<DebugLog>().file.append(platform.clock->now().toString(Qt::ISODate) + u' ' + message);
}

QLatin1StringView word(bool isSo)
{
    return isSo ? "true"_L1 : "false"_L1;
}

// Results are built here so that they carry the same action name. The evidence stays empty except
// where report() passes on real output.
MacActionResult ended(MacActionResult::Status status, const QString &detail, const QString &recovery = {},
                      const MacActionResult::Evidence &evidence = {})
{
    return {status, u"browser_task"_s, detail, evidence, recovery};
}

// Used by both lookups: status() tests just these paths, while findBinary() hands them to which()
// together with the program's name.
QStringList candidates()
{
    const QString &home = Platform::current().folders.home;
    return {u"/opt/homebrew/bin/browser-harness"_s, u"/usr/local/bin/browser-harness"_s,
            home + "/.local/bin/browser-harness"_L1, home + "/.cargo/bin/browser-harness"_L1};
}

QCoro::Task<QString> findBinary()
{
    // The capture is evaluated before the work is handed over, so the background part doesn't
    // touch Platform::current().
    co_return co_await Background::ResultOf(
        [places = candidates()] { return HarnessBinaryLookup::which(u"browser-harness"_s, places); });
}

QString endpoint(quint16 port)
{
    return u"http://127.0.0.1:%1"_s.arg(port);
}

/// The ports where no other user's program poses as the browser: it would get the task, and answer it.
QList<quint16> trustedPorts()
{
    QList<quint16> ports;
    for (const quint16 port : devToolsPorts) {
        // Only the verdict Stranger drops a port. One where no browser runs yet is kept, as it can
        // still serve as the fallback of resolveCdpURL().
        if (LoopbackPort::listener(port) != LoopbackPort::Listener::Stranger)
            ports << port;
    }
    return ports;
}

/// The first port where a browser answers, else the first where one may appear. None if other users have them all.
QCoro::Task<std::optional<QString>> resolveCdpURL(std::stop_token stop)
{
    // An address from the environment wins and is used as it stands, with no probing of ports.
    // Blanks alone count as unset.
    if (const QString given = qEnvironmentVariable("BU_CDP_URL"); !given.trimmed().isEmpty())
        co_return given;
    const QList<quint16> ports = co_await Background::ResultOf(trustedPorts);
    for (const quint16 port : ports) {
        // At 800 ms in all for each, three ports that accept but stay mute cost about 2.4 s before
        // the fallback is used.
        const Http::Request probe{
            .url = QUrl(endpoint(port) + "/json/version"_L1), .limit = 600ms, .limitInAll = 800ms};
        // The closed check comes first, so no request is spent on a port without a listener.
        if (!LoopbackPort::isClosed(port) && co_await Http::send(probe, stop))
            co_return endpoint(port);
    }
    co_return ports.isEmpty() ? std::nullopt : std::optional(endpoint(ports.first()));
}

/// None if the program's own files are missing. Not for the main thread.
std::optional<QString> buildPythonScript(const QString &task, const QString &pageHint)
{
    const auto resources = BrillhavenResourceBundle::locate(Platform::current().bundle);
    const auto steps =
        resources ? Files::read(resources->resourceFolder + "/scripts/browser_task.py"_L1) : std::nullopt;
    if (!steps)
        return {};
    // TASK and HINT are defined ahead of the script's own text, which can then use them. One arg()
    // call with three values fills all places in a single pass, so a “%1” inside the task or the
    // script stays as it is. Chained calls would replace it.
    return u"import json, re, time\n\nTASK = %1\nHINT = %2\n%3"_s.arg(
        HarnessRun::quoted(task), HarnessRun::quoted(pageHint), QString::fromUtf8(*steps));
}

// The parameters are copies, because the coroutine is suspended several times and references might
// not last that long. Both early exits come before a process is started.
QCoro::Task<HarnessRun::Outcome> runHarness(QString binary, QString task, QString pageHint, std::stop_token stop)
{
    const std::optional<QString> cdp = co_await resolveCdpURL(stop);
    debugLog(u"binary=%1 cdp=%2"_s.arg(binary, cdp.value_or(u"nil"_s)));
    if (!cdp)
        co_return u"The browser's debugging ports belong to another user of this computer."_s;
    const auto script = co_await Background::ResultOf([task, pageHint] { return buildPythonScript(task, pageHint); });
    if (!script)
        co_return u"browser_task.py is missing from the program's files."_s;

    // A BH_RECORD that the user has set is respected, while the two variables after it replace
    // whatever was inherited.
    QProcessEnvironment environment = HarnessRun::extendedEnvironment();
    if (!environment.contains(u"BH_RECORD"_s))
        environment.insert(u"BH_RECORD"_s, u"0"_s);
    environment.insert(u"BU_CDP_URL"_s, *cdp); // also in place of an empty one
    environment.insert(u"BH_TELEMETRY"_s, u"0"_s); // else the harness sends the script and the page's text to its maker
    debugLog(u"spawn harness BU_CDP_URL=%1 PATH_has_local=%2"_s.arg(
        environment.value(u"BU_CDP_URL"_s), word(environment.value(u"PATH"_s).contains(".local/bin"_L1))));
    const auto timeout = BrowserHarnessPolicy::looksLikeMultiStepTask(task) ? 180s : 120s;
    co_return co_await HarnessRun::run({binary, *script, timeout, environment}, stop);
}

MacActionResult report(const HarnessRun::Output &output, const QString &binary, bool confirmed)
{
    const QString text = output.text.trimmed(), lower = text.toLower();
    // Only the length and a redacted beginning are logged. Line breaks are replaced so that an
    // entry stays on one line.
    debugLog(u"harness out chars=%1 head=%2"_s.arg(QString::number(Text::count(text)),
                                                   SecretText::redactedBeginning(text, 240).replace(u'\n', " | "_L1)));
    // Output that is not complete can't become Ok, whatever it says.
    const auto status = output.isComplete ? Ok : Partial;
    if (text.isEmpty())
        return ended(status,
                     u"Browser harness finished with no output. Check Chrome remote debugging if nothing changed."_s);
    // The harness may finish and still have printed that it never reached the browser, so the
    // words decide. “cdp” counts only along with “fail”: “CDP handshake failed” matches,
    // “Connected over CDP” doesn't.
    if (Text::containsAny(lower, {u"remote debugging", u"could not connect", u"connection refused"})
        || (lower.contains("cdp"_L1) && lower.contains("fail"_L1))) {
        return ended(
            Partial, Text::first(text, 2400),
            u"Open Chrome → chrome://inspect/#remote-debugging → allow remote debugging, click Allow if prompted."_s);
    }
    return ended(status, Text::first(text, 3500), {},
                 {{u"binary"_s, binary}, {u"confirmed"_s, confirmed ? u"yes"_s : u"no"_s}});
}

} // namespace

QString BrowserHarnessService::Status::detail() const
{
    // The lock is told before a missing program, so nobody is asked to install something that is
    // still switched off.
    if (!unlocked)
        return u"Off — enable in Settings → Advanced → Guardrails and accept terms."_s;
    return binaryFound()
        ? u"Ready · "_s + binaryPath
        : u"Enabled but browser-harness CLI not found. Install: uv tool install browser-harness (Python 3.12)."_s;
}

bool BrowserHarnessService::isUnlocked()
{
    // Both must hold. A new termsVersion therefore locks the harness again until the new terms are
    // accepted, even with the switch still on.
    return BrillhavenSettings::browserHarnessEnabled()
        && BrillhavenSettings::browserHarnessTermsVersion().trimmed() == BrowserHarnessPolicy::termsVersion;
}

QCoro::Task<BrowserHarnessService::Status> BrowserHarnessService::status()
{
    const bool unlocked = isUnlocked();
    co_return {unlocked, co_await Background::ResultOf([places = candidates()] {
                   return HarnessBinaryLookup::firstExecutable(places);
               })};
}

QCoro::Task<QString> BrowserHarnessService::recheckDetail()
{
    const bool unlocked = isUnlocked();
    // Builds the same Status as status(), but with the wider lookup, so the two can differ about
    // whether the program is there.
    co_return Status{unlocked, co_await findBinary()}.detail();
}

QCoro::Task<MacActionResult> BrowserHarnessService::runTask(QString task, QString pageHint, bool confirmed,
                                                            std::stop_token stop)
{
    // Must come before the first debugLog(), whose file lies in this folder.
    co_await Background::ResultOf([folder = Platform::current().folders.dotFolder()] { return QDir().mkpath(folder); });
    debugLog(u"runTask unlocked=%1 confirm=%2 task=%3"_s.arg(word(isUnlocked()), word(confirmed),
                                                             SecretText::redactedBeginning(task, 120)));
    // Asked anew for each task, since the settings may have changed since status() was last
    // called.
    if (!isUnlocked()) {
        debugLog(u"blocked: harness locked"_s);
        co_return ended(Blocked, BrowserHarnessPolicy::lockedDetail.toString(),
                        BrowserHarnessPolicy::lockedRecovery.toString());
    }
    // Trimmed before the test, so a task of blanks fails as empty. The trimmed text is also what
    // the later steps get.
    task = task.trimmed();
    if (task.isEmpty())
        co_return ended(Failed, u"browser_task needs a non-empty task."_s);
    // Only tasks that the policy calls destructive need the confirmation; others run with
    // confirmed=false.
    if (BrowserHarnessPolicy::isDestructiveBrowserTask(task) && !confirmed) {
        co_return ended(Blocked, u"Destructive browser task requires confirm=true after the user agrees."_s,
                        u"Ask the user to confirm, then call browser_task again with confirm=true."_s);
    }
    const QString binary = co_await findBinary();
    if (binary.isEmpty()) {
        debugLog(u"failed: binary not found"_s);
        co_return ended(Failed,
                        u"browser-harness CLI not installed. Run: uv tool install browser-harness && enable Chrome "
                        "remote debugging (chrome://inspect/#remote-debugging)."_s,
                        u"Install browser-harness, open Chrome, allow remote debugging, retry."_s);
    }

    const HarnessRun::Outcome output = co_await runHarness(binary, task, pageHint, stop);
    // No output means that the run could not be prepared or failed. A run that printed a
    // connection error does have output, and report() makes it Partial.
    if (output)
        co_return report(*output, binary, confirmed);
    debugLog("harness error: "_L1 + output.error());
    co_return ended(Failed, "browser-harness failed: "_L1 + output.error(),
                    u"Run `browser-harness --doctor` in Terminal. Ensure Chrome allows remote debugging."_s);
}
