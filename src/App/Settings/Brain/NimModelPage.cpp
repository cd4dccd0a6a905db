/*
 * Edits the address of the NIM server, typed by hand or set by the cloud and local presets. All
 * three ways meet in `storeBaseURL` and then validate: silently after typing, loudly after a
 * preset. A typed address stays in `m_typedBaseURL` until it is committed, at the latest by the
 * destructor.
 */
#include "App/Settings/Brain/NimModelPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Settings/BrainSettings.h"

#include <QUrl>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

NimModelPage::~NimModelPage()
{
    // The commit emits `changed`, which must not reach listeners from a page that is being
    // destroyed.
    blockSignals(true);
    commitBaseURL();
}

QString NimModelPage::baseURL() const
{
    return m_typedBaseURL.value_or(llmNimBaseURL());
}

QString NimModelPage::cloudBaseURL() const
{
    return llmNimBaseURL.byDefault.toString();
}

QString NimModelPage::countLine() const
{
    const qsizetype all = m_app.brain()->nimDiscoveredModels().size();
    const qsizetype shown = models().size();
    // With 80 models on the server and 12 shown there is a line; if all are shown, or the key
    // isn't valid, it is empty.
    if (!m_app.brain()->nimKey()->isOK() || all <= shown)
        return {};
    return u"%1 models on server · showing %2 popular"_s.arg(all).arg(shown);
}

void NimModelPage::editBaseURL(const QString &text)
{
    m_typedBaseURL = text;
    Q_EMIT changed();
}

void NimModelPage::commitBaseURL()
{
    if (!m_typedBaseURL)
        return;
    storeBaseURL(normalizeNimBaseURL(*m_typedBaseURL));
    m_app.brain()->validateNim(BrainState::Validation::Silent);
}

void NimModelPage::useCloud()
{
    storeBaseURL(cloudBaseURL());
    report(u"NIM → cloud "_s + QUrl(cloudBaseURL()).host());
    m_app.brain()->validateNim(BrainState::Validation::Loud);
}

void NimModelPage::useLocal()
{
    storeBaseURL(u"http://127.0.0.1:8000/v1"_s);
    report(u"NIM → local :8000"_s);
    m_app.brain()->validateNim(BrainState::Validation::Loud);
}

void NimModelPage::storeBaseURL(const QString &url)
{
    // A leftover draft would hide the new address in `baseURL` and be stored over it when the page
    // closes.
    m_typedBaseURL.reset();
    llmNimBaseURL.set(url);
    m_app.brain()->refreshNimKeyStatusFromStore();
    Q_EMIT changed();
}

#include "moc_NimModelPage.cpp"
