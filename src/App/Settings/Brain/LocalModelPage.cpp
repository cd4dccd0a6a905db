/*
 * Edits the address and key of a local model server and offers the models found on disk. A typed
 * address waits in `m_typedBaseURL` until it is committed, whereas the key is stored at each edit.
 * Committing stores the address, announces the change and starts a scan for models, in that order.
 * The destructor commits too, so closing the page doesn't lose a typed address.
 */
#include "App/Settings/Brain/LocalModelPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Platform/Facilities/Secrets.h"
#include "Platform/Platform.h"
#include "Settings/BrainSettings.h"
#include "System/LocalModelPolicy.h"

#include <algorithm>

using LocalModelDiskScanner::Model;
using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

LocalModelPage::LocalModelPage(AppState &app) : ProviderModelPage(app)
{
    follow(app.brain(), &BrainState::llmDiskModelsChanged, &BrainState::llmStatusDetailChanged);
    follow(Platform::current().secrets.get(), &Secrets::ready);
}

LocalModelPage::~LocalModelPage()
{
    // The commit announces a change, which must not reach listeners from an object that is being
    // destroyed. Storing and scanning still happen.
    blockSignals(true);
    commitBaseURL();
}

QString LocalModelPage::baseURL() const
{
    // An emptied field stays empty while editing, because an empty string is still a typed value
    // and hides the stored address.
    return m_typedBaseURL.value_or(llmLocalBaseURL());
}

QString LocalModelPage::baseURLPlaceholder() const
{
    return llmLocalBaseURL.byDefault.toString();
}

QString LocalModelPage::problem() const
{
    const BrainState &brain = *m_app.brain();
    return brain.llmIsLocal() && !brain.llmHealthy() ? brain.llmStatusDetail() : QString();
}

QString LocalModelPage::diskTitle() const
{
    return u"On disk (%1)"_s.arg(m_app.brain()->llmDiskModels().size());
}

QStringList LocalModelPage::diskChips() const
{
    QStringList labels;
    for (const Model &model : m_app.brain()->llmDiskModels())
        labels << model.chipLabel();
    return labels;
}

QString LocalModelPage::selectedDiskChip() const
{
    const QList<Model> &models = m_app.brain()->llmDiskModels();
    const auto chosen = std::ranges::find_if(
        models, [name = llmLocalModel()](const Model &model) { return LocalModelPolicy::isNamed(model, name); });
    // Empty if the chosen model is not among those on disk.
    return chosen == models.end() ? QString() : chosen->chipLabel();
}

QString LocalModelPage::apiKey() const
{
    return llmLocalAPIKey();
}

void LocalModelPage::editBaseURL(const QString &text)
{
    m_typedBaseURL = text;
    Q_EMIT changed();
}

void LocalModelPage::commitBaseURL()
{
    // Takes the text and clears the member in one step. A second commit, such as the destructor's
    // after an explicit one, finds nothing and neither stores nor scans again.
    const std::optional<QString> typed = std::exchange(m_typedBaseURL, {});
    if (!typed)
        return;
    llmLocalBaseURL.set(*typed);
    announceChange();
    m_app.brain()->scanLocalModels();
}

void LocalModelPage::pickDiskChip(const QString &label)
{
    // Held by value, so `found` stays valid even if picking the model replaces the brain's list.
    // If two models share a label, the first is picked.
    const QList<Model> models = m_app.brain()->llmDiskModels();
    if (const auto found = std::ranges::find(models, label, &Model::chipLabel); found != models.end())
        pickModel(found->serverId);
}

void LocalModelPage::editAPIKey(const QString &text)
{
    llmLocalAPIKey.set(text);
    announceChange();
}

#include "moc_LocalModelPage.cpp"
