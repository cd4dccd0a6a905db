/*
 * Shows how the check of the NIM key went and, once the key is valid, the popular models to choose
 * from. The key's draft, message and state live in the `KeyField` of `BrainState`, and the model
 * lists there as well, so they outlast this page. The constructor follows both objects, and the
 * getters work out their texts from them at each read. A chosen model goes back through
 * `BrainState`.
 */
#include "App/Settings/Brain/NimKeyPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/NimModelCatalogPolicy.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

NimKeyPage::NimKeyPage(AppState &app) : SettingsPage(app)
{
    follow(app.brain()->nimKey(), &KeyField::draftChanged, &KeyField::messageChanged, &KeyField::hasKeyChanged,
           &KeyField::isOKChanged, &KeyField::isBusyChanged);
    follow(app.brain(), &BrainState::nimDiscoveredModelsChanged, &BrainState::nimPopularModelsChanged,
           &BrainState::llmModelSlugChanged);

    // Opening the tab or choosing NIM has the key checked, and the message says how that went. Opening the fold makes this
    // object anew, and must keep the message.
    if (app.brain()->nimKey()->message().isEmpty())
        app.brain()->refreshNimKeyStatusFromStore();
    // Nothing can be connected to the page's signals while its constructor runs, so the wish for
    // the key field is sent a little later.
    Platform::current().clock->after(80ms, this, [this] { Q_EMIT keyFieldWanted(); });
}

QString NimKeyPage::statusText() const
{
    const KeyField &key = *m_app.brain()->nimKey();
    // Comes before the message, so that the result of an earlier check doesn't show during a new
    // one.
    if (key.isBusy())
        return u"Checking…"_s;
    return key.message().isEmpty() ? u"Paste key, then Save & Validate"_s : key.message();
}

QString NimKeyPage::placeholder() const
{
    return m_app.brain()->nimKey()->hasKey() ? u"Paste new key to replace saved…"_s : u"nvapi-… or NGC key"_s;
}

bool NimKeyPage::canSave() const
{
    const KeyField &key = *m_app.brain()->nimKey();
    // One of three things is enough: a typed key, a saved key, or a server on the user's own
    // machine, which may be tried without a key.
    return !key.draft().trimmed().isEmpty() || key.hasKey() || isOwnMachine(llmNimBaseURL());
}

QList<SettingsChoice> NimKeyPage::models() const
{
    if (!m_app.brain()->nimKey()->isOK())
        return {};
    QList<SettingsChoice> rows;
    for (const QString &id : m_app.brain()->nimPopularModels())
        rows << SettingsChoice{id, NimModelCatalogPolicy::displayLabel(id)};
    return rows;
}

QString NimKeyPage::shownModel() const
{
    const QStringList &popular = m_app.brain()->nimPopularModels();
    // With the popular models a and b and the setting c, this shows a, but the setting remains c.
    // The empty list is tested first because `first` needs an entry.
    return popular.isEmpty() || popular.contains(llmNimModel()) ? llmNimModel() : popular.first();
}

QString NimKeyPage::catalogCaption() const
{
    const qsizetype popular = m_app.brain()->nimPopularModels().size();
    const qsizetype all = m_app.brain()->nimDiscoveredModels().size();
    // With 12 popular models out of 80 this reads "12 of 80"; if all are popular, just "12".
    const QString count = popular < all ? u"%1 of %2"_s.arg(popular).arg(all) : QString::number(popular);
    return u"Popular from your NIM catalog · %1 · full id: %2"_s.arg(count, llmNimModel());
}

bool NimKeyPage::isCatalogEmpty() const
{
    const BrainState &brain = *m_app.brain();
    // A valid key tells an empty catalog from one that has not been fetched because the key
    // failed.
    return brain.nimKey()->isOK() && brain.nimPopularModels().isEmpty() && brain.nimDiscoveredModels().isEmpty();
}

void NimKeyPage::selectModel(const QString &id)
{
    // The full id is applied, while the report shows the shorter label for display.
    m_app.brain()->applyLLMModel(id, BrainState::Record::Yes);
    report(u"NIM model → "_s + NimModelCatalogPolicy::displayLabel(id));
}

#include "moc_NimKeyPage.cpp"
