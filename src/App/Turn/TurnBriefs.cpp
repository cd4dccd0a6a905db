#include "App/Turn/TurnBriefs.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/TurnTexts.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Platform/UnlessItHangs.h"
#include "Safety/UntrustedContent.h"
#include "Sessions/Briefs/ProjectAboutStore.h"
#include "Sessions/Briefs/SessionBriefs.h"
#include "Sessions/Questions/SessionVoiceControl.h"
#include "Sessions/SessionListing.h"
#include "Sessions/Stores/SessionIslandPrefs.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString textsOf(const QList<BrainMessage> &messages)
{
    QStringList texts;
    for (const BrainMessage &message : messages)
        texts << message.text;
    return texts.join(u'\n');
}

QString recentActivity(const QList<ActivityLine> &activity)
{
    QStringList lines;
    for (const ActivityLine &line : activity.mid(0, 8)) {
        const QString detail = Text::first(line.detail.value_or(QString()), 100);
        lines << "- "_L1 + line.title + (detail.isEmpty() ? QString() : ": "_L1 + detail);
    }
    return lines.isEmpty() ? u"(none)"_s : lines.join(u'\n');
}

QString aboutLines(const QList<AgentSession> &sessions, ProjectAboutStore &store)
{
    QStringList lines{u"## Project about (whole app — not just recent diffs)"_s};
    for (const AgentSession &session : sessions.mid(0, 8)) {
        if (session.isSubagent())
            continue;
        const QString name = SessionVoiceControl::friendlyProject(session.projectName);
        if (const auto about = store.about(session.projectName, name, session.cwd))
            lines << u"- %1: %2"_s.arg(name, *about);
    }
    return lines.join(u'\n');
}

} // namespace

QCoro::Task<QString> TurnBriefs::buildPlanningSeedBrief(AppState *app, QString userText, QList<BrainMessage> prior,
                                                        Planning planning)
{
    const bool isSmart = planning == Planning::Smart;
    app->sessions()->refreshSessions();
    const QList<AgentSession> sessions = app->sessions()->visibleAgentSessions();
    IslandHotBriefCache &cache = app->sessions()->hotBriefCache();
    const IslandHotBrief hot = cache.refreshIfStale(30s, u"planning-turn");

    const auto target = SessionVoiceControl::resolvePlanningTarget(
        userText, sessions, textsOf(prior), hot.activeProject ? hot.activeProject : cache.activeProjectHint);
    if (target)
        cache.activeProjectHint = SessionVoiceControl::friendlyProject(*target);

    const QString opening =
        u"## Active plan target\n%1\n\n## Island hot brief\n%2\n\n## Recent Brillhaven activity (this app)\n%3\n\n"_s
            .arg(target ? *cache.activeProjectHint : u"(unresolved — use matched sessions + prior chat)"_s,
                 hot.renderForLLM(isSmart ? 3200 : 2400, Platform::current().clock->now()),
                 recentActivity(app->activity()->activityLines()));
    co_return co_await Background::ResultOf([=]() -> QString {
        return opening
            + SessionVoiceControl::planningBrief(target.value_or(userText), sessions, isSmart ? 64 : 40,
                                                 isSmart ? 4 : 2);
    });
}

QCoro::Task<QString> TurnBriefs::buildGroundedContentBrief(AppState *app, QString userText, QString hotRender)
{
    const QList<AgentSession> sessions = app->sessions()->visibleAgentSessions();
    co_return co_await Background::ResultOf([=, store = &ProjectAboutStore::shared()] {
        return u"%1\n\n## Hot brief (names/status/focus)\n%2\n\n## Island cards\n%3\n\n"
               u"## Transcript ground truth (current work only — do not use alone for product identity)\n%4"_s.arg(
                   aboutLines(sessions, *store), hotRender, SessionVoiceControl::updatesBrief({}, sessions),
                   SessionVoiceControl::historyBrief(userText, sessions, 36));
    });
}

QCoro::Task<QString> TurnBriefs::dayRecapBriefNow(AppState *app, int daysAgo, int days)
{
    QList<SessionVoiceControl::RecapActivity> activity;
    for (const ActivityLine &line : app->activity()->activityLines().mid(0, 20))
        activity.append({line.title, line.detail.value_or(QString())});
    const QList<AgentSession> shown = app->sessions()->visibleAgentSessions();
    const auto all = co_await UnlessItHangs([prefs = SessionIslandPrefs::shared().snapshot()] {
        const QList<AgentSession> cards =
            SessionListing::scan(SessionListing::Depth::Usual, std::numeric_limits<int>::max()).cards;
        return SessionIslandPrefsPolicy::visibleSessions(cards, prefs.hiddenIds, prefs.hiddenProjects);
    });
    co_return co_await Background::ResultOf([=, sessions = all.value_or(shown)] {
        return SessionVoiceControl::dayRecapBrief(sessions, activity, {.daysAgo = daysAgo, .days = days});
    });
}

QString TurnBriefs::toolLoopRequest(const Seeds &seeds, const QString &userText, ChatTurnOrigin origin)
{
    using UntrustedContent::fence;
    QStringList parts;
    if (seeds.planning)
        parts << TurnTexts::planningBlock.toString() + fence(u"message"_s, Text::first(*seeds.planning, 14'000));
    if (seeds.content)
        parts << fence(u"file"_s, Text::first(*seeds.content, 10'000));
    parts << "## USER\n"_L1 + (ChatTurnOrigins::isLocal(origin) ? userText : fence(u"message"_s, userText));
    return parts.join("\n\n"_L1);
}
