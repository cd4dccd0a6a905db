/*
 * Keeps a brief of the visible sessions and builds it anew on a timer, on request or when a
 * look-up brings other project descriptions. Changes to sessions or chat only mark it dirty, and
 * the next refresh then ignores its age. A forced refresh starts a background look-up but builds
 * at once from what is already known; if the look-up finds something else, a second build follows.
 */
#include "App/Sessions/IslandHotBriefCache.h"

#include "Agent/HotBrief/IslandHotBriefBuilder.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Sessions/SessionsState.h"
#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Sessions/Briefs/ProjectAboutStore.h"
#include "Sessions/Questions/SessionVoiceControl.h"
#include "Sessions/Tracks/SessionTrackRegistry.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using SessionVoiceControl::friendlyProject;

// Longer than usualMaxAge, so a brief built at one tick is 22 s old at the next and gets replaced.
constexpr auto tickInterval = 22s;
constexpr auto usualMaxAge = 20s;

static std::optional<QString> knownAbout(const AgentSession &card)
{
    return ProjectAboutStore::shared().lastKnown(card.projectName, friendlyProject(card.projectName), card.cwd);
}

static QString trackedTask(const AgentSession &card)
{
    const auto track = SessionTrackRegistry::shared().track(card.id);
    return track ? track->task : QString();
}

void IslandHotBriefCache::start()
{
    scheduleTick();
    refresh(u"start", Force::Yes);
}

void IslandHotBriefCache::stop()
{
    m_timer.cancel();
}

void IslandHotBriefCache::scheduleTick()
{
    m_timer.start(*Platform::current().clock, tickInterval, [this] {
        // Each firing arms the next one, so the ticks go on until stop() cancels the timer.
        scheduleTick();
        refresh(u"timer", Force::No);
    });
}

void IslandHotBriefCache::sessionsChanged()
{
    markDirty();
    // Forgets the line that was evaluated, so that the next chatChanged looks again for a project
    // in it, now among the changed sessions.
    m_question = {};
    if (m_timer.isWaiting())
        lookUpProjects(); // so that the next turn finds them
}

void IslandHotBriefCache::chatChanged()
{
    markDirty();
    const QList<OrchestratorChatMessage> &chat = m_app.chat()->orchestratorChat();
    // Searches from the end for the user's newest line. Without one, the pair is a null ID and an
    // empty text.
    const auto asked = std::ranges::find(chat.crbegin(), chat.crend(), OrchestratorChatMessage::Role::User,
                                         &OrchestratorChatMessage::role);
    const auto question = asked == chat.crend() ? std::pair<QUuid, QString>() : std::pair(asked->id, asked->text);
    if (std::exchange(m_question, question) == question) // the chat changes with each piece of an answer
        return;
    // If no project is named, the earlier hint stays.
    if (const auto named = IslandHotBriefBuilder::projectNamedInChat(chat, m_app.sessions()->visibleAgentSessions()))
        activeProjectHint = named;
}

IslandHotBrief IslandHotBriefCache::refresh(QStringView reason, Force force)
{
    if (force == Force::No)
        return refreshIfStale(usualMaxAge, reason);
    lookUpProjects();
    return rebuild(reason);
}

IslandHotBrief IslandHotBriefCache::refreshIfStale(std::chrono::seconds maxAge, QStringView reason)
{
    const QDateTime now = Platform::current().clock->now(); // the clock may have been set back
    // With a limit of 20 s, a brief from 10:00:00 is still returned at 10:00:19 but not at
    // 10:00:20.
    const bool isFresh = !m_isDirty && m_brief && m_brief->generatedAt <= now && now - m_brief->generatedAt < maxAge;
    return isFresh ? *m_brief : refresh(reason, Force::Yes);
}

IslandHotBrief IslandHotBriefCache::rebuild(QStringView reason)
{
    const QDateTime now = Platform::current().clock->now();
    const IslandHotBrief brief =
        IslandHotBriefBuilder::build(m_app.sessions()->visibleAgentSessions(), m_app.chat()->orchestratorChat(),
                                     activeProjectHint, {knownAbout, trackedTask}, now);
    m_brief = brief;
    // Cleared before the signal, so that a slot that asks for the brief gets this one instead of
    // starting another build.
    m_isDirty = false;
    log(u"[HotBrief] refresh reason=%1 sessions=%2 active=%3"_s.arg(reason, QString::number(brief.sessions.size()),
                                                                    brief.activeProject.value_or(u"-"_s)));
    Q_EMIT briefChanged();
    return brief;
}

void IslandHotBriefCache::lookUpProjects()
{
    const QList<AgentSession> cards = IslandHotBriefBuilder::hottest(m_app.sessions()->visibleAgentSessions());
    // A request during a look-up is only remembered. However many come, one more look-up follows,
    // with the cards of that time.
    m_wantsAnotherLookUp = m_isLookingUp;
    if (m_isLookingUp || cards.isEmpty())
        return;
    m_isLookingUp = true;
    const auto lookUp = [cards, &store = ProjectAboutStore::shared()] {
        QHash<QString, std::optional<QString>> abouts;
        for (const AgentSession &card : cards)
            abouts.insert(card.id, store.about(card.projectName, friendlyProject(card.projectName), card.cwd));
        return abouts;
    };
    Background::run(this, lookUp, [this](const QHash<QString, std::optional<QString>> &abouts) {
        m_isLookingUp = false;
        const auto isOutdated = [&abouts](const IslandHotBrief::SessionLine &line) {
            // A session that wasn't looked up falls back to its own text and so never counts as
            // outdated.
            return abouts.value(line.sessionId, line.about) != line.about;
        };
        // Calls rebuild and not refresh, which would start the next look-up from the result of
        // this one.
        if (m_brief && std::ranges::any_of(m_brief->sessions, isOutdated))
            rebuild(u"about");
        if (m_wantsAnotherLookUp)
            lookUpProjects();
    });
}

#include "moc_IslandHotBriefCache.cpp"
