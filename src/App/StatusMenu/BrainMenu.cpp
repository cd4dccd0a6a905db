/*
 * Builds the tray menu for switching the brain. The switch policy supplies the rows as variants,
 * and a visitor turns them into tray items whose actions act on the brain or island state when
 * clicked. The result is a snapshot: texts and check marks show the state at the time of building.
 */
#include "App/StatusMenu/BrainMenu.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Island/IslandState.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/BrainSwitchPolicy.h"

using namespace Qt::StringLiterals;
using BrillhavenSettings::LLMProvider;
using Record = BrainState::Record;

namespace {

void chooseBrainProvider(BrainState &brain, LLMProvider provider, Record record)
{
    // Picking the provider already in use neither applies nor records anything.
    if (provider != BrillhavenSettings::llmProvider())
        brain.applyLLMProvider(provider, record);
}

void chooseBrainRecent(BrainState &brain, const BrainChoice &choice)
{
    // A recent entry whose provider is no longer known does nothing when clicked.
    if (const auto provider = Cases::fromRawValue<LLMProvider>(choice.providerRaw)) {
        chooseBrainProvider(brain, *provider, Record::No); // provider and model are recorded together, by the next line
        brain.applyLLMModel(choice.model, Record::Yes);
    }
}

void openBrainModelPicker(IslandState &island)
{
    island.open(IslandState::Opening::FromAfar);
    // The picker is part of the open island, so it comes a moment later.
    Platform::current().clock->after({}, &island, [&island] { island.setShowModelPicker(true); });
}

// Has one overload per kind of row, so std::visit will not compile if a kind is left without one.
struct BrainMenuItem
{
    BrainState *brain;
    IslandState *island;

    TrayItem operator()(const BrainMenuRows::Status &row) const { return {row.text}; }
    TrayItem operator()(BrainMenuRows::Separator) const { return TrayItem::separator(); }
    TrayItem operator()(const BrainMenuRows::Provider &row) const
    {
        // The action copies the pointer and the row instead of capturing this, because the visitor
        // is a temporary that is gone long before the click. The brain state itself must outlive
        // the menu.
        return {BrainService::asSet(row.provider).title,
                [brain = brain, row] { chooseBrainProvider(*brain, row.provider, Record::Yes); }, row.checked};
    }
    TrayItem operator()(const BrainMenuRows::Recent &row) const
    {
        return {BrainSwitchPolicy::chipLabel(row.choice),
                [brain = brain, row] { chooseBrainRecent(*brain, row.choice); }, row.checked};
    }
    TrayItem operator()(BrainMenuRows::ChooseModel) const
    {
        return {u"Choose model…"_s, [island = island] { openBrainModelPicker(*island); }};
    }
};

} // namespace

TrayMenu BrainMenu::items(AppState &app)
{
    TrayMenu items;
    for (const BrainMenuRow &row : BrainSwitchPolicy::menuRows(app.brain()->brainSwitchState()))
        items.push_back(std::visit(BrainMenuItem{app.brain(), app.island()}, row));
    return items;
}
