/*
 * Picks the window under a point, then the session that fits that window best. Each session earns
 * points for every clue it shares with the window's title, document and application name, for
 * running in the window and for matching the focused cmux workspace. The points are added up and
 * the highest sum wins. Nothing here asks the system; the caller supplies the windows and
 * sessions.
 */
#include "Companion/Underlay/HudUnderlayPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

/// What a window tells of itself, in lower case.
struct Clues
{
    QString title, document, lead, all;

    explicit Clues(const HudUnderlayContext &context)
        : title(context.windowTitle.toLower()), document(context.documentPath.value_or(QString()).toLower())
    {
        static const Expression divider(u"[—–|]");
        lead = title.split(divider, Qt::SkipEmptyParts).value(0, title).trimmed();
        all = u"%1 %2 %3"_s.arg(title, document, context.appName.toLower());
    }

    int scoreOfName(const QString &name, int inLead) const
    {
        if (!Text::isLongerThan(name, 1))
            return 0;
        // From the strongest place to the weakest, so a name counts once: with 16 for the lead, it
        // earns 12 elsewhere in the title and 8 in the document or application name.
        return lead.contains(name) ? inLead : title.contains(name) ? inLead - 4 : all.contains(name) ? inLead - 8 : 0;
    }

    // For the title "~/lantern — zsh", project "lantern" in "/home/me/lantern" earns 16 for the
    // project, 14 for the folder and 6 for the piece, 36 in all.
    int scoreOf(const HudUnderlayPolicy::Session &session) const
    {
        static const Expression joint(u"[ ·/_-]");
        const QString project = session.projectName.trimmed().toLower(), folder = session.cwd.toLower();
        int score = scoreOfName(project, 16) + scoreOfName(Paths::lastComponent(folder), 14);
        for (const QString &piece : project.split(joint)) {
            if (Text::isLongerThan(piece, 2) && title.contains(piece))
                score += 6;
        }
        if (!folder.isEmpty() && !document.isEmpty() && (document.contains(folder) || folder.contains(document)))
            score += 18;
        const QString key = Text::first(session.id.section(u':', -1, -1, QString::SectionSkipEmpty), 8).toLower();
        if (Text::isLongerThan(key, 3) && title.contains(key))
            score += 14;
        return score;
    }
};

} // namespace

std::optional<DesktopWindow> HudUnderlayPolicy::pickHitWindow(QPointF point, const QList<DesktopWindow> &windows,
                                                              int ownPid)
{
    for (const DesktopWindow &window : windows) {
        const QString owner = window.ownerName.toLower();
        const bool isOrdinary = window.layer == 0 && window.size.width() >= 80 && window.size.height() >= 60;
        const bool isPassedOver = window.ownerPid == ownPid || Text::isAmong(owner, {u"dock", u"control center"})
            || Text::containsAny(owner, {u"window server", u"brillhaven"});
        // The companion's own windows must be passed over, or its head would find itself. The list
        // runs from front to back, so the first hit is the visible one.
        if (isOrdinary && !isPassedOver && QRectF(window.position, window.size).contains(point))
            return window;
    }
    return {};
}

std::optional<HudUnderlayPolicy::Match> HudUnderlayPolicy::matchSession(
    const HudUnderlayContext &context, const QList<Session> &sessions,
    const std::optional<HudCmuxUnderlayPolicy::FocusedWorkspace> &cmuxFocus)
{
    const Clues clues(context);
    const bool isMultiplexer = HudCmuxUnderlayPolicy::isCmuxApp(context.appName, context.bundleId);
    // For the file "acme/packages/api/client.py", a session in "acme/packages/api" is nearer than one in "acme".
    const auto holdsFile = [file = context.documentPath.value_or(QString())](const Session &session) {
        return !session.cwd.isEmpty() && Paths::isWithin(file, session.cwd);
    };
    qsizetype nearest = 0;
    // Folders that hold the same file lie on one path, so the longest is the nearest.
    for (const Session &session : sessions)
        nearest = std::max(nearest, holdsFile(session) ? session.cwd.size() : 0);
    // The title of an agent's terminal tells its task, which may mention another project.
    const bool hasOwn = !isMultiplexer && std::ranges::any_of(sessions, &Session::runsInWindow);
    std::optional<Match> best;
    for (const Session &session : sessions) {
        // Once any session is known to run in the window, the others cannot win by their names. A
        // multiplexer is exempt, as its one window holds many sessions.
        if (hasOwn && !session.runsInWindow)
            continue;
        int score = clues.scoreOf(session);
        if (nearest > 0 && session.cwd.size() == nearest && holdsFile(session))
            score += 18;
        if (session.runsInWindow && !isMultiplexer)
            score += 20;
        if (cmuxFocus)
            score += HudCmuxUnderlayPolicy::matchBonus(session.projectName, session.cwd, session.tty, *cmuxFocus);
        // The weakest clue is worth 6, so this drops only sessions without any clue. The strict
        // comparison keeps the earlier of two equals, which callers use by putting the preferred
        // session first.
        if (score >= 6 && (!best || score > best->score))
            best = Match{session.id, session.projectName, score};
    }
    return best;
}
