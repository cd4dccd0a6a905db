/*
 * Prepares the entries at the end of the list: what is hidden, with a cap on the sessions named,
 * and the words and icon of the history button, chosen from its state alone.
 */
#include "Sessions/Feed/SessionListTools.h"

#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

using namespace Qt::StringLiterals;

static constexpr qsizetype mostListed = 8;

HiddenSessions HiddenSessions::of(const QList<AgentSession> &hidden, const SessionIslandPrefs::Snapshot &prefs,
                                  const QList<AgentSession> &visible)
{
    QList<HiddenSession> listed;
    for (const QString &key : prefs.hiddenProjects)
        listed << HiddenSession{
            key, SessionIslandPrefsPolicy::titleOfProject(key, prefs.hiddenProjects, hidden + visible), u"project"_s};
    // Sorted before the sessions are appended, so projects come first by title and sessions keep
    // the order they were given in.
    std::ranges::sort(listed, {}, &HiddenSession::title);
    for (const AgentSession &card : hidden.mid(0, mostListed))
        listed << HiddenSession{card.id, SessionIslandPrefsPolicy::displayTitle(card, prefs.customTitles),
                                card.sourceLabel()};
    // Takes the larger number, as ids and sessions found may each exceed the other. With 3 hidden
    // ids, 10 hidden sessions and 1 project, the count is 11, nine entries are listed and 2 are
    // unlisted.
    return {.count = int(std::max(prefs.hiddenIds.size(), hidden.size()) + prefs.hiddenProjects.size()),
            .listed = listed,
            .unlisted = int(std::max<qsizetype>(0, hidden.size() - mostListed))};
}

QString SessionHistoryButton::icon() const
{
    return leadsBack ? u"clock.arrow.circlepath"_s : u"clock.arrow.down.circle"_s;
}

QString SessionHistoryButton::title() const
{
    // Loading takes precedence in the title only; icon and help go on describing the state
    // underneath.
    if (isLoading)
        return u"Loading 5 more…"_s;
    if (leadsBack)
        return u"Show recent only"_s;
    return extraCount > 0 ? u"Load 5 more"_s : u"Load more history"_s;
}

QString SessionHistoryButton::help() const
{
    if (leadsBack)
        return u"Back to live (~20m) sessions; closed ones stay until they age out"_s;
    return extraCount > 0 ? u"Show 5 more older sessions from disk (SAVED chip if not currently running)"_s
                          : u"Load older sessions from disk — live/closed-within-20m always stay"_s;
}

#include "moc_SessionListTools.cpp"
