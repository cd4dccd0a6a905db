/*
 * Keeps the Brain pane's snapshot and its row of model chips up to date. Signals and a timer lead
 * to `refresh`, which replaces only what differs and rests while the pane isn't seen. `showBrain`
 * stores the chips, and `choose` later looks up the one at the position that QML passes.
 */
#include "Notch/Inspector/BrainInspectorModel.h"

#include "Notch/AppForQml.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "Tools/BrainTool.h"

using namespace std::chrono_literals;

static constexpr qsizetype mostChips = 4;

BrainInspectorModel::BrainInspectorModel() : m_app(*AppForQml::state)
{
    const auto follow = [this](const auto *sender, auto... changes) {
        (connect(sender, changes, this, &BrainInspectorModel::refresh), ...);
    };
    // Once set, `isSeen` refreshes at once and starts the timer; once cleared, it leads to the
    // branch that cancels it.
    follow(this, &BrainInspectorModel::isSeenChanged);
    follow(m_app.chat(), &ChatState::lastToolsUsedChanged, &ChatState::islandConfirmChanged,
           &ChatState::isChatBusyChanged);
    follow(m_app.brain(), &BrainState::llmModelSlugChanged, &BrainState::llmSelectedModelChanged,
           &BrainState::brainRecentsChanged);
}

void BrainInspectorModel::refresh()
{
    if (!isSeen()) {
        m_brain.reset(); // shown anew next time, as its server may have another name by then
        return m_nextRefresh.cancel();
    }
    Clock &clock = *Platform::current().clock;
    const ChatState &chat = *m_app.chat();
    if (auto fresh = BrainInspectorSnapshot::capture(BrainTools::phrases(chat.lastToolsUsed()), chat.islandConfirm(),
                                                     clock.now());
        fresh != snapshot())
        setSnapshot(std::move(fresh));
    // An empty `m_brain` differs from every state, so the first refresh after a reset rebuilds the
    // chips.
    if (const BrainSwitchState state = m_app.brain()->brainSwitchState(); state != m_brain)
        showBrain(state);
    // every second, as timers count down and the stores tell no changes
    m_nextRefresh.start(clock, 1s, [this] { refresh(); });
}

void BrainInspectorModel::showBrain(const BrainSwitchState &state)
{
    m_brain = state;
    m_chips = BrainSwitchPolicy::chips(state, mostChips);
    QStringList labels;
    for (const BrainChip &chip : std::as_const(m_chips))
        labels << BrainSwitchPolicy::chipLabel(chip.choice);
    setChipLabels(labels.size() < 2 ? QStringList() : labels);
    // If no chip is active the search stops at the end, so three chips give 3, which is no chip's
    // position.
    setActiveChip(int(std::ranges::find_if(m_chips, &BrainChip::isActive) - m_chips.begin()));
    setActiveLabel(BrainSwitchPolicy::activeLabel(state));
    setMismatchNote(BrainSwitchPolicy::mismatchNote(state).value_or(QString()));
}

void BrainInspectorModel::choose(int chip)
{
    // A position outside the list yields a default chip instead of a failed access.
    const BrainChip chosen = m_chips.value(chip);
    const auto provider = Cases::fromRawValue<BrillhavenSettings::LLMProvider>(chosen.choice.providerRaw);
    if (chosen.isActive || !provider)
        return;
    // The provider is applied unrecorded, as the model right after it is recorded: one choice, one
    // record.
    if (*provider != BrillhavenSettings::llmProvider())
        m_app.brain()->applyLLMProvider(*provider, BrainState::Record::No);
    m_app.brain()->applyLLMModel(chosen.choice.model, BrainState::Record::Yes);
}

#include "moc_BrainInspectorModel.cpp"
