/*
 * Holds what both brain pages need: the rows of providers, the status and the mode. A chosen
 * provider is handed to `BrainState`, while `storeMode` writes the setting itself and leaves any
 * confirmation to the subclass. The followed signals cover health, status and model names, which
 * can change without a call to the page.
 */
#include "App/Settings/Brain/BrainPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

BrainPage::BrainPage(AppState &app) : SettingsPage(app)
{
    follow(app.brain(), &BrainState::llmHealthyChanged, &BrainState::llmStatusDetailChanged,
           &BrainState::llmModelSlugChanged, &BrainState::llmTurboModelChanged);
}

QList<SettingsChoice> BrainPage::providers() const
{
    QList<SettingsChoice> rows;
    for (const LLMProvider provider : BrainService::offered()) {
        const BrainService service = BrainService::asSet(provider);
        rows << SettingsChoice{Cases::rawValue(provider), service.title, service.detail};
    }
    return rows;
}

QString BrainPage::provider() const
{
    return Cases::rawValue(llmProvider());
}

bool BrainPage::showsNimKey() const
{
    return llmProvider() == LLMProvider::Nim;
}

QStringList BrainPage::keyServices() const
{
    // The list holds the raw id of the provider, or nothing if that provider has no key file.
    return BrainService::of(llmProvider()).keyFile ? QStringList(provider()) : QStringList();
}

QString BrainPage::statusText() const
{
    const BrainState &brain = *m_app.brain();
    // A detail wins over the health flag, so "Checking…" appears only while the brain is not
    // healthy and has given no detail.
    if (!brain.llmStatusDetail().isEmpty())
        return brain.llmStatusDetail();
    return brain.llmHealthy() ? u"Brain online"_s : u"Checking…"_s;
}

QString BrainPage::mode() const
{
    return superFastMode() ? u"fast"_s : u"smart"_s;
}

void BrainPage::selectProvider(const QString &id)
{
    if (const auto provider = Cases::fromRawValue<LLMProvider>(id))
        m_app.brain()->applyLLMProvider(*provider, BrainState::Record::Yes);
}

void BrainPage::storeMode(const QString &id)
{
    // Any id other than "fast" is stored as smart. The flag is set before the turbo model is
    // refreshed, and the change is announced last.
    superFastMode.set(id == "fast"_L1);
    m_app.brain()->refreshBrainTurboModel();
    announceChange();
}

#include "moc_BrainPage.cpp"
