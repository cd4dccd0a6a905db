/*
 * Turns the state of talk, chat, sessions and brain into the labels and colours of the island's
 * activity signs. The getters compute at each call and build on one another: the orb's state leads
 * to its help text and, if nobody waits for the user, to the strip's colour. QML reads again on
 * two signals, `brainAccentChanged` for the brain's health and `changed` for the rest.
 */
#include "Notch/Panel/IslandActivity.h"

#include "App/Panel/IslandSizing.h"
#include "Island/IslandActivityPolicy.h"
#include "Notch/AppForQml.h"
#include "Notch/Style/IslandPalette.h"

using namespace Qt::StringLiterals;

IslandActivity::IslandActivity() : m_app(*AppForQml::state)
{
    connect(m_app.talk(), &TalkState::talkFlagsChanged, this, &IslandActivity::changed);
    connect(m_app.sessions(), &SessionsState::activeThinkingAgentIDsChanged, this, &IslandActivity::changed);
    connect(m_app.sessions(), &SessionsState::isUserAwaitedChanged, this, &IslandActivity::changed);
    connect(m_app.chat(), &ChatState::isChatBusyChanged, this, &IslandActivity::changed);
    connect(m_app.chat(), &ChatState::islandConfirmChanged, this, &IslandActivity::changed);
    connect(m_app.brain(), &BrainState::llmHealthyChanged, this, &IslandActivity::brainAccentChanged);
    connect(m_app.brain(), &BrainState::llmUntestedChanged, this, &IslandActivity::brainAccentChanged);
    connect(m_app.presentation(), &PresentationState::voiceBackendChanged, this, &IslandActivity::changed);
    connect(m_app.presentation(), &PresentationState::talkKeyChanged, this, &IslandActivity::changed);
}

bool IslandActivity::voiceActivityActive() const
{
    return IslandSizing(m_app).isVoiceActive();
}

bool IslandActivity::voiceInputActive() const
{
    return m_app.talk()->voiceInputActive();
}

bool IslandActivity::talkShowsStop() const
{
    return m_app.talk()->talkShowsStop();
}

// Send outranks Stop: while talk would send, the button says Send even if `talkShowsStop` is true.
// `talkHelp` tests in the same order, so that label and help agree.
QString IslandActivity::talkLabel() const
{
    if (m_app.talk()->talkSends())
        return u"Send"_s;
    return talkShowsStop() ? u"Stop"_s : u"Talk"_s;
}

QString IslandActivity::talkHelp() const
{
    if (m_app.talk()->talkSends())
        return u"Send what you said (Esc drops it)"_s;
    return talkShowsStop() ? u"Stop Talk"_s : u"Talk (or hold %1)"_s.arg(m_app.presentation()->talkKey());
}

// A busy chat or a single thinking agent is enough to count as working.
ThinkingOrbState IslandActivity::activeThinkingOrb() const
{
    return IslandActivityPolicy::activeThinkingOrb(
        {.status = m_app.talk()->islandActivityStatus(),
         .voiceInputActive = voiceInputActive(),
         .isWorking = m_app.chat()->isChatBusy() || !m_app.sessions()->activeThinkingAgentIDs().isEmpty()});
}

// The number of thinking agents may be 0 while the orb shows work, as the chat alone can be busy.
QString IslandActivity::orbHelp() const
{
    return IslandActivityPolicy::orbHelp(activeThinkingOrb(), m_app.sessions()->activeThinkingAgentIDs().size());
}

QColor IslandActivity::statusAccent() const
{
    // There is no `default`, so a compiler that checks switches over enums can point out a status
    // added later. Those that break out share amber.
    switch (m_app.talk()->status()) {
    case AgentStatus::Idle:
    case AgentStatus::Done: return IslandPalette::green();
    case AgentStatus::Listening: return IslandPalette::blue();
    case AgentStatus::Speaking: return IslandPalette::peach();
    case AgentStatus::Error: return IslandPalette::red();
    case AgentStatus::Thinking:
    case AgentStatus::Tooling:
    case AgentStatus::Offline: break;
    }
    return IslandPalette::amber();
}

// Health is asked first, so green wins over untested. Amber is left for a brain that is neither
// healthy nor untested.
QColor IslandActivity::brainAccent() const
{
    const BrainState &brain = *m_app.brain();
    if (brain.llmHealthy())
        return IslandPalette::green();
    return brain.llmUntested() ? IslandPalette::cardSecondaryInk() : IslandPalette::amber();
}

// The chat's question outranks a waiting agent; if both wait, only the question is told.
QString IslandActivity::waitingLabel() const
{
    if (m_app.chat()->islandConfirm())
        return u"A question waits for your answer"_s;
    return m_app.sessions()->isUserAwaited() ? u"An agent waits for you"_s : QString();
}

// Amber for a waiting question or agent wins even while work goes on. Otherwise an orb state other
// than None gives blue, and None gives dark grey.
QColor IslandActivity::stripColor() const
{
    if (!waitingLabel().isEmpty())
        return IslandPalette::amber();
    return activeThinkingOrb() == ThinkingOrbState::None ? QColor(Qt::darkGray) : IslandPalette::blue();
}

#include "moc_IslandActivity.cpp"
