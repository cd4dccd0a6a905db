/*
 * Judges whether a session is still open, by its process or by the titles of terminal windows. A
 * scan of the windows, shared by all callers for two seconds, and the ids of running processes
 * form the evidence on which the other functions decide. Titles, project words and agent words are
 * all put in lower case before they are compared, so titles passed in from elsewhere must be in
 * lower case too.
 */
#include "Sessions/Terminals/TerminalWindowLiveness.h"

#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Windows/Tiling/ManagedWindow.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace TerminalWindowLiveness;

namespace {

constexpr QStringView nameTokenStopList[] = {u"session", u"users", u"home", u"desktop", u"documents"};
// The hyphen has blanks around it so that a name such as "my-app" doesn't count as a structured
// title.
constexpr QStringView titleStructureMarks[] = {u"·", u"—", u" - ", u"▸", u"›"};

struct ScanCache
{
    std::mutex guard;
    std::optional<Clock::Duration> at;
    Scan scan;
};

QString folderName(const QString &path)
{
    return Paths::lastComponent(path).toLower();
}

bool beginsAsGrokPlaceholder(const QString &name)
{
    return name.startsWith(u"grok ·") || name.startsWith(u"quor ·");
}

// Gives the spellings under which a title may show the name: "My App" is looked for as "my app"
// and "my-app". Doubles do no harm, since one hit is enough.
QStringList nameTokens(const QString &text, const QString &homeName)
{
    const QString name = text.trimmed().toLower();
    QStringList tokens{name, QString(name).replace(u' ', u'-'), QString(name).replace(u'-', u' '),
                       Paths::lastComponent(name)};
    // Very short or common words, the home folder's name and agent names would fit windows of
    // other projects. A name such as "ui" therefore gives no token at all.
    tokens.removeIf([&](const QString &token) {
        return !Text::isLongerThan(token, 2) || Text::isAmong(token, nameTokenStopList) || token == homeName
            || LiveAgentKinds::agentNames().contains(token) || beginsAsGrokPlaceholder(token);
    });
    return tokens;
}

bool namesAgent(const QString &title)
{
    return std::ranges::any_of(LiveAgentKinds::agentNames(), [&title](const QString &name) {
        return title.contains(name.size() > 2 ? name : u' ' + name); // not "api"
    });
}

} // namespace

Scan Scan::of(const QList<ManagedWindow> &terminals)
{
    Scan scan;
    for (const ManagedWindow &terminal : terminals) {
        const DesktopWindow &window = terminal.window;
        // A window without a title still adds its owner. Equal titles are both kept, because each
        // window counts when sessions are promoted.
        if (window.ownerPid > 0)
            scan.ownerPIDs << window.ownerPid;
        if (const QString title = window.title.trimmed(); !title.isEmpty())
            scan.titles << title.toLower();
    }
    return scan;
}

Scan TerminalWindowLiveness::scan()
{
    Platform &platform = Platform::current();
    auto &cache = platform.shared<ScanCache>();
    // Held during the scan as well, so callers that arrive meanwhile wait and then share its
    // result instead of listing the windows again.
    const std::lock_guard lock(cache.guard);
    const Clock::Duration now = platform.clock->elapsed();
    if (!cache.at || now - *cache.at >= 2s) {
        cache.scan = Scan::of(ManagedWindow::all(*platform.windows, *platform.processes));
        cache.at = now;
    }
    return cache.scan;
}

Evidence Evidence::gather(const QList<AgentSession> &cards, const Processes &processes, const QString &home)
{
    Evidence evidence{.scan = TerminalWindowLiveness::scan(), .home = home};
    // An empty cliPid compares as less than 0, so a card without one is passed over before the id
    // is read.
    for (const AgentSession &card : cards) {
        // An id that has passed to another user's process tells no executable.
        if (card.cliPid > 0 && !processes.executable(*card.cliPid).isEmpty())
            evidence.runningPids << *card.cliPid;
    }
    return evidence;
}

// A title counts if it names the project and also looks like an agent's: by this agent's words,
// the name of any known agent, or a separator. For project "lantern", "lantern — zsh" counts
// because of the dash, but "notes — zsh" doesn't name the project. The result is a number of
// windows, not of hits within a title.
qsizetype TerminalWindowLiveness::countMatchingTitles(const QStringList &titles, const AgentSession &session,
                                                      const QString &home)
{
    const QString homeName = folderName(home);
    const QStringList tokens = nameTokens(session.projectName, homeName)
        + nameTokens(Paths::lastComponent(session.cwd), homeName)
        + nameTokens(Paths::lastComponent(session.projectFolder), homeName);
    const QString ownWords[] = {LiveAgentKinds::displayName(LiveAgentKinds::fromSource(session.source)).toLower(),
                                session.source.toLower()};
    return std::ranges::count_if(titles, [&](const QString &title) {
        return std::ranges::any_of(tokens, std::bind_front(ProjectFolders::isNamedIn, title))
            && (Text::containsAny(title, ownWords) || namesAgent(title)
                || Text::containsAny(title, titleStructureMarks));
    });
}

bool TerminalWindowLiveness::titleScanMatches(const QStringList &titles, const AgentSession &session,
                                              const QString &home)
{
    return !titles.isEmpty() && countMatchingTitles(titles, session, home) > 0;
}

// Sessions without a telling name, or working in the home folder, could fit almost any window, so
// a title alone must not prove them live.
bool TerminalWindowLiveness::isWeakWindowMatchIdentity(const AgentSession &session, const QString &home)
{
    const QString name = session.projectName.trimmed().toLower();
    if (Text::isAmong(name, {u"", u"grok", u"opengrok"}) || beginsAsGrokPlaceholder(name)
        || name.startsWith(u"opengrok ·"))
        return true;
    const QString homeName = folderName(home);
    // Without a known home folder there is no name to compare with.
    return !homeName.isEmpty() && folderName(Paths::standardized(session.cwd, home)) == homeName;
}

// Stricter than isLive(): with an empty scan not even a running session matches, so no window is
// handed out without a scan.
bool TerminalWindowLiveness::matches(const AgentSession &session, const Evidence &evidence)
{
    return !evidence.scan.isEmpty() && isLive(session, evidence);
}

// A running process settles it. Titles are consulted only for kinds that don't run in a terminal;
// for the others the process alone decides.
bool TerminalWindowLiveness::isLive(const AgentSession &session, const Evidence &evidence)
{
    return evidence.isRunning(session)
        || (!LiveAgentKinds::runsInTerminal(LiveAgentKinds::fromSource(session.source))
            && titleScanMatches(evidence.scan.titles, session, evidence.home)
            && !isWeakWindowMatchIdentity(session, evidence.home));
}

// Uses isLive() rather than matches(), so running sessions are found even when the scan is empty.
QSet<QString> TerminalWindowLiveness::liveIDs(const QList<AgentSession> &sessions, const Evidence &evidence)
{
    QSet<QString> ids;
    for (const AgentSession &session : sessions) {
        if (isLive(session, evidence))
            ids << session.id;
    }
    return ids;
}
