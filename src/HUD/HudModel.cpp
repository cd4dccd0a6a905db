/*
 * Gathers state from the talk, brain, chat, activity and companion objects into properties and
 * rows for QML. Changes either go out as one of the model's own signals, upon which QML reads the
 * getters again, or lead to listRows, which builds the rows anew. Nothing is listed while the
 * companion is not expanded; expanding it lists the rows again, so they catch up with what was
 * missed.
 */
#include "HUD/HudModel.h"

#include "Notch/AppForQml.h"
#include "Notch/Style/IslandPalette.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Hud = CompanionHudController;

// AppForQml::state is dereferenced here, so it must be set before QML first asks for this
// singleton.
HudModel::HudModel() : m_app(*AppForQml::state), m_hud(*m_app.companion()->hud())
{
    connect(m_app.talk(), &TalkState::statusChanged, this, &HudModel::talkChanged);
    connect(m_app.talk(), &TalkState::talkFlagsChanged, this, &HudModel::talkChanged);
    connect(&m_hud, &Hud::underlayContextChanged, this, &HudModel::underlayChanged);

    connect(&m_hud, &Hud::isExpandedChanged, this, &HudModel::brainChanged);
    connect(m_app.brain(), &BrainState::llmFooterLabelChanged, this, &HudModel::brainChanged);
    // Every change of a setting is told in the status line.
    connect(m_app.activity(), &ActivityState::statusMessageChanged, this, [this] {
        if (!m_hud.isExpanded())
            return;
        Q_EMIT brainChanged();
        if (m_app.chat()->isChatBusy())
            Q_EMIT endWanted();
    });

    connect(&m_hud, &Hud::isExpandedChanged, this, &HudModel::listRows);
    connect(m_app.chat(), &ChatState::orchestratorChatChanged, this, &HudModel::followChat);
    connect(m_app.chat(), &ChatState::isChatBusyChanged, this, &HudModel::listRows);
    connect(m_app.companion(), &CompanionState::companionNameChanged, this, &HudModel::listRows);
    listRows();
}

/// Lists the rows anew at most every 40 ms: the pieces of an answer come faster than they can be laid out.
void HudModel::followChat()
{
    constexpr auto rest = 40ms;
    // Pieces at 0, 10 and 30 ms: the first is listed at once, the other two only set m_hasNews,
    // and the end of the rest lists both together. Once the chat is no longer busy nothing is held
    // back, so the finished answer shows without delay.
    if (m_rest.isWaiting() && m_app.chat()->isChatBusy()) {
        m_hasNews = true;
        return;
    }
    listRows();
    m_rest.start(*Platform::current().clock, rest, [this] {
        // The flag is cleared before the next round, so the rounds end by themselves when no
        // further piece comes.
        if (std::exchange(m_hasNews, false))
            followChat();
    });
}

void HudModel::listRows()
{
    if (!m_hud.isExpanded())
        return;
    const ChatState &chat = *m_app.chat();
    // Besides the chat, the rows depend on the busy state and the persona's name, which is why
    // changes of those call listRows too.
    m_rows.assign(
        HudMessageRow::tailOf(chat.orchestratorChat(), chat.isChatBusy(), VessaPersonality::currentName(), m_texts));
    Q_EMIT endWanted();
}

QColor HudModel::statusColor() const
{
    const TalkState &talk = *m_app.talk();
    switch (talk.islandActivityStatus()) {
    case AgentStatus::Thinking:
    case AgentStatus::Tooling: return IslandPalette::amber();
    case AgentStatus::Speaking: return IslandPalette::blue();
    case AgentStatus::Listening: return IslandPalette::green();
    // In every other status the green is full while voice input is active and dimmed to 0.55
    // otherwise.
    default: return IslandPalette::faded(IslandPalette::green(), talk.voiceInputActive() ? 1 : 0.55);
    }
}

QString HudModel::brainLabel() const
{
    return m_app.companion()->hudBrainStatusLabel();
}

QString HudModel::brainHelp()
{
    // The setting is read at each call, so a text already on display stays as it was until
    // brainChanged is emitted.
    return BrillhavenSettings::hudUsesSharedBrain()
        ? u"Same Brillhaven brain as island Chat / Talk. Change in Settings → Brain or HUD."_s
        : u"HUD brain override — Settings → Companion → Floating HUD."_s;
}

QString HudModel::chipLabel() const
{
    return m_hud.underlayContext() ? m_hud.underlayContext()->chipLabel() : QString();
}

QString HudModel::chipHelp() const
{
    const auto &window = m_hud.underlayContext();
    // A window without a title falls back to the chip's label, which is itself empty when there is
    // no window.
    return window && !window->windowTitle.isEmpty() ? window->windowTitle : chipLabel();
}

bool HudModel::isLinked() const
{
    return m_hud.underlayContext() && m_hud.underlayContext()->linkedSessionId;
}

#include "moc_HudModel.cpp"
