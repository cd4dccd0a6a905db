/*
 * Runs requests for applications, addresses and paths as coroutines, and logs what came of them.
 * `openApplication` and `openPathOrURL` hand a request to each other when their background step
 * returns nothing. The one that gets a result passes it to `finish`, so a handed-over request
 * isn't logged twice, and its time counts from the second start.
 */
#include "Windows/MacAppLauncher.h"

#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Desktop/MacActionLog.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/CodingAgent.h"
#include "Windows/ApplicationOpening.h"
#include "Windows/PathOpening.h"

using namespace Qt::StringLiterals;
using namespace MacAppLauncher;

namespace {

/// `openApp` hands addresses and paths to `openPathOrURL`, which hands names of applications back. "Notes.app" looks
/// like both, and would go back and forth for ever, so it is handed over only once.
enum class MayBePath { No, Yes };

} // namespace

static QCoro::Task<MacActionResult> openApplication(QString request, MayBePath mayBePath)
{
    const Clock::Duration t0 = now();
    const QString lower = request.toLower();
    if (request.isEmpty())
        co_return finish(
            MacActionResult::failed(u"open_app"_s, u"open_app needs a name (e.g. Terminal, Files, Browser)."_s), t0);
    // This comes before any lookup, and also covers what `openPathOrURL` hands over, since that
    // enters here as well.
    if (Text::containsAny(lower, DesktopSafetyPolicy::keyringPrograms) || lower.contains("securityagent"_L1)) {
        co_return finish(
            MacActionResult::failed(u"open_app"_s, u"Refusing to open a keyring program from Brillhaven."_s), t0);
    }
    // Terminal takes the place of iTerm, which this desktop doesn't have.
    if (Text::isAmong(lower, {u"terminal", u"com.apple.terminal", u"iterm", u"iterm2", u"com.googlecode.iterm2"}))
        co_return co_await openTerminal();

    const auto result = co_await Background::ResultOf([request, mayBePath]() -> std::optional<MacActionResult> {
        // An installed identifier goes first, so that its dots can't make it pass for an address.
        if (auto opened = openByIdentifier(request))
            return opened;
        // Nothing is returned only here, and only with `MayBePath::Yes`. After a hand-over
        // `openByName` gives the final answer, which ends the exchange.
        if (mayBePath == MayBePath::Yes && isPathOrURL(request))
            return {};
        return openByName(request);
    });
    if (!result)
        co_return co_await openPathOrURL(request);
    co_return finish(*result, t0);
}

QCoro::Task<MacActionResult> MacAppLauncher::openApp(QString request)
{
    return openApplication(request.trimmed(), MayBePath::Yes);
}

bool MacAppLauncher::isPathOrURL(const QString &request)
{
    return looksLikeURL(request) || looksLikeFilesystemPath(request);
}

QCoro::Task<MacActionResult> MacAppLauncher::openPathOrURL(QString target)
{
    const Clock::Duration t0 = now();
    // `openTarget` tells a missing target by `isEmpty` alone, so blanks have to go first.
    target = target.trimmed();
    const auto result = co_await Background::ResultOf([target] { return openTarget(target); });
    if (!result)
        co_return co_await openApplication(target, MayBePath::No);
    co_return finish(*result, t0);
}

QCoro::Task<MacActionResult> MacAppLauncher::revealInFinder(QString path)
{
    const Clock::Duration t0 = now();
    const MacActionResult result = co_await Background::ResultOf([path] { return revealPath(path); });
    co_return finish(result, t0);
}

QString MacAppLauncher::actionName(const QString &command)
{
    const QString lower = command.toLower();
    if (lower.contains("grok"_L1))
        return u"open_grok"_s;
    // An agent counts only if it has a command line and its source is a whole word of the command.
    // An empty command gives "open_terminal".
    const bool isAgent = std::ranges::any_of(CodingAgents::supported, [&lower](LiveAgentKind kind) {
        const CodingAgent &agent = CodingAgents::of(kind);
        return agent.commandLine && Text::containsWord(lower, agent.source);
    });
    return isAgent ? u"open_agent"_s : u"open_terminal"_s;
}

Clock::Duration MacAppLauncher::now()
{
    return Platform::current().clock->elapsed();
}

// `t0` must come from `now()`, as the difference is taken on that same clock.
MacActionResult MacAppLauncher::finish(const MacActionResult &result, Clock::Duration t0)
{
    MacActionLog::emit(result, (now() - t0).count());
    return result;
}
