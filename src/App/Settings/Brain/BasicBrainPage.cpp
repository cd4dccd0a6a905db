#include "App/Settings/Brain/BasicBrainPage.h"

#include "App/AppState.h"
#include "App/Brain/BrainState.h"
#include "Platform/Opener.h"
#include "Platform/Platform.h"
#include "Sessions/Hosts/CursorCloudKeyStore.h"
#include "Settings/IslandSettings.h"

using namespace Qt::StringLiterals;

QList<SettingsChoice> BasicBrainPage::modes() const
{
    return {{u"smart"_s, u"Super Smart"_s, u"Default. Tools + deep help."_s},
            {u"fast"_s, u"Super Fast"_s, u"Shorter, snappier replies."_s}};
}

QString BasicBrainPage::quennetCaption() const
{
    const QString places = u"Keychain + ~/.brillhaven/quennet.env · "_s;
    const QString host = QUrl(BrillhavenSettings::quennetBaseURL()).host();
    return places + (host.isEmpty() ? u"nothing is sent: no address is set"_s : u"POST %1/v1/keystep"_s.arg(host));
}

void BasicBrainPage::check()
{
    m_app.brain()->checkBrain(BrainState::Validation::Silent);
}

void BasicBrainPage::selectMode(const QString &id)
{
    storeMode(id);
}

void BasicBrainPage::openCursorDashboard()
{
    const QUrl address = CursorCloudKeyStore::dashboardURL();
    if (!Platform::current().opener->open(address))
        report(u"Could not open "_s + address.toString());
}

#include "moc_BasicBrainPage.cpp"
