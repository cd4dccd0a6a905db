/*
 * Backs the settings of the HUD: whether it shares the main brain or has a provider and model of
 * its own, and how it answers throws, hovering and clicks. Setters store a value and then report a
 * line of status. Choosing a provider or leaving the shared brain also restarts loadModels, which
 * fills the model list asynchronously. While that list is empty, models() offers fallback names.
 */
#include "App/Settings/Companion/HudPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/CompanionViews.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "Settings/BrainSettings.h"
#include "Settings/CompanionSettings.h"
#include "Settings/HotkeySettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Brains/HudBrainPolicy.h"
#include "Voice/Brains/ProviderCLIModelCatalog.h"

#include <cmath>

using namespace Qt::StringLiterals;
using namespace BrillhavenSettings;
using OrchestratorBrainScope::Snapshot;

HudPage::HudPage(AppState &app) : SettingsPage(app)
{
    CompanionState &companion = *app.companion();
    follow(&companion, &CompanionState::hudHeadDiameterChanged);
    follow(app.brain(), &BrainState::llmFooterLabelChanged);
    follow(&HotkeyNotifications::shared(), &HotkeyNotifications::brillhavenHotkeysDidChange);
    // The returned task is dropped on purpose: a QCoro task starts at once and runs on without an
    // owner.
    loadModels();
    if (!companion.showFloatingVessa())
        return;
    companion.hud()->applyHeadDiameter(companion.hudHeadDiameter());
    companion.views().wakeSlot(AvatarSlot::Hud);
}

QString HudPage::diameterLabel() const
{
    // Rounds to whole points, so 71.6 is shown as 72pt.
    return u"%1pt"_s.arg(std::lround(m_app.companion()->hudHeadDiameter()));
}

QString HudPage::hotkeyNote() const
{
    return loadHotkey(Hotkey::Talk).label
        + u" expands the island and opens Chat. HUD Talk uses its separate binding above."_s;
}

QString HudPage::brainLabel() const
{
    return m_app.companion()->hudBrainStatusLabel();
}

bool HudPage::usesSharedBrain() const
{
    return hudUsesSharedBrain();
}

void HudPage::setUsesSharedBrain(bool isOn)
{
    // Stored first, because loadModels reads this switch and gives up while the brain is shared.
    hudUsesSharedBrain.set(isOn);
    if (!isOn) {
        const Snapshot main = Snapshot::fromSettings();
        hudLlmProvider.set(main.provider);
        hudLlmModel.set(main.model);
        loadModels();
    }
    report(isOn ? u"HUD → Brillhaven Brain"_s : u"HUD → custom brain"_s);
}

QList<SettingsChoice> HudPage::providers() const
{
    QList<SettingsChoice> rows;
    for (const LLMProvider provider : BrainService::offered())
        rows << SettingsChoice{Cases::rawValue(provider), BrainService::asSet(provider).title};
    return rows;
}

QString HudPage::provider() const
{
    return Cases::rawValue(hudLlmProvider());
}

void HudPage::selectProvider(const QString &id)
{
    const auto picked = Cases::fromRawValue<LLMProvider>(id);
    if (!picked)
        return;
    hudLlmProvider.set(*picked);
    // The old model belonged to the previous provider, so it is cleared before the new list is
    // loaded.
    hudLlmModel.set({});
    loadModels();
    report(u"HUD brain → "_s + BrainService::asSet(*picked).title);
}

QStringList HudPage::models() const
{
    return m_models.isEmpty() ? ProviderCLIModelCatalog::fallbackModels(hudLlmProvider()) : m_models;
}

QCoro::Task<> HudPage::loadModels()
{
    // Renewing stops the load before this one. The token is checked after each wait, so a late
    // answer for an earlier provider cannot overwrite the newer list.
    const std::stop_token stop = m_loading.renew();
    m_models.clear();
    if (hudUsesSharedBrain())
        co_return;
    const LLMProvider provider = hudLlmProvider();
    const auto models = co_await ProviderCLIModelCatalog::load(provider, stop);
    if (stop.stop_requested())
        co_return;
    // A failed load leaves the list empty, which makes models() return the fallback names.
    m_models = models ? *models : QStringList();
    Q_EMIT changed();
    if (provider != LLMProvider::Local)
        co_return;
    // If the server lists a and b, a chosen c is handed over to be forgotten, while a chosen b is
    // kept.
    if (const QString chosen = hudLlmModel(); !m_models.contains(chosen))
        HudBrainPolicy::forgetGuessedModel(chosen);
    // If no model was chosen, the probe takes one that the local server has.
    co_await ChatCompletionsClient::probe(stop, Snapshot::forHud());
    // The probe can settle on a model, so the page is refreshed a second time.
    if (!stop.stop_requested())
        Q_EMIT changed();
}

QString HudPage::model() const
{
    // Comes from the same snapshot that the probe is given, not from the raw setting, which
    // selectProvider leaves empty.
    return Snapshot::forHud().model;
}

void HudPage::pickModel(const QString &id)
{
    hudLlmModel.set(id);
    report(u"HUD model → "_s + id);
}

bool HudPage::bounces() const
{
    return hudThrowPhysicsEnabled();
}

void HudPage::setBounces(bool isOn)
{
    hudThrowPhysicsEnabled.set(isOn);
    report(isOn ? u"HUD throws → gravity and bounce"_s : u"HUD throws → direct edge slide"_s);
}

bool HudPage::expandsOnHover() const
{
    return hudHoverExpand();
}

void HudPage::setExpandsOnHover(bool isOn)
{
    hudHoverExpand.set(isOn);
    report(isOn ? u"Hover expands HUD"_s : u"Click expands HUD"_s);
}

bool HudPage::letsClicksThrough() const
{
    return hudClickThroughWhenIdle();
}

void HudPage::setLetsClicksThrough(bool isOn)
{
    hudClickThroughWhenIdle.set(isOn);
    // The throw and hover switches are only stored; this one also has the HUD refresh itself at
    // once.
    m_app.companion()->hud()->refreshVisibility();
    report(isOn ? u"HUD click-through when idle"_s : u"HUD captures clicks"_s);
}

#include "moc_HudPage.cpp"
