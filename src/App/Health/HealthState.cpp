#include "App/Health/HealthState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Copies/ExtraBrillhavenProbe.h"
#include "App/Health/HealthStripPolicy.h"
#include "App/Updates/AppUpdateService.h"
#include "Channels/MessagingGatewayService.h"
#include "Dictation/PermissionDoctor.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "System/SystemResourceMonitor.h"

#include <QPointer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto grantCheckInterval = 400ms;
constexpr int mostGrantChecks = 50;
constexpr qsizetype mostRevealedCopies = 4;

static void openPreferredCopy()
{
    KeyFocus::shared().open(QUrl::fromLocalFile(InstallPathPolicy::preferredPath));
}

/// What is known before anybody has looked for other copies.
static ExtraCopyReport thisCopyAlone(const Platform &platform)
{
    return {.selfPath = platform.bundle.path,
            .selfKind = InstallPathPolicy::kind(platform.bundle.path, platform.folders.home)};
}

HealthState::HealthState(AppState &app) : m_app(app)
{
    const MessagingGatewayService &gateway = MessagingGatewayService::shared();
    connect(&gateway, &MessagingGatewayService::hasDiedChanged, this, [this, &gateway] {
        rebuildStrip();
        if (gateway.hasDied())
            m_app.activity()->tellNews(u"Telegram has stopped"_s);
    });
    connect(&gateway, &MessagingGatewayService::telegramProblemChanged, this, &HealthState::rebuildStrip);
}

SystemResourceMonitor *HealthState::resources()
{
    return &SystemResourceMonitor::shared();
}

void HealthState::refreshHealthStrip()
{
    refreshTCCPoisonState(PresentIfBlocked::No);
    rebuildStrip();
}

void HealthState::rebuildStrip()
{
    const Platform &platform = Platform::current();
    const AppUpdateService &updates = AppUpdateService::shared();
    const QList<HealthStripItem> items = HealthStripPolicy::items({
        .copies = tccPoisonReport() ? *tccPoisonReport() : thisCopyAlone(platform),
        .microphoneAuthorized = platform.permissions->isGranted(Permission::Microphone),
        .gatewayHasDied = MessagingGatewayService::shared().hasDied(),
        .isTelegramTokenWrong = MessagingGatewayService::shared().telegramProblem() == "wrong token"_L1,
        .availableUpdate = updates.isOutdated() ? std::optional(updates.lastCheckDetail()) : std::nullopt,
    });
    if (items != healthStripItems())
        setHealthStripItems(items);
}

void HealthState::handleHealthStripAction(HealthStripAction action)
{
    using enum HealthStripAction;
    switch (action) {
    case OpenMicrophone:
        Platform::current().permissions->request(Permission::Microphone);
        if (Microphone &microphone = *Platform::current().microphone; microphone.isKnownToBeAbsent())
            microphone.showModePicker([activity = QPointer(m_app.activity())](const QString &reason) {
                if (activity)
                    activity->setStatusMessage(reason);
            }); // no permission brings a device
        else
            PermissionDoctor::openMicrophoneSettings();
        beginPermissionGrantWatch();
        break;
    case QuitExtraCopies: quitTCCPoisonCopies(); break;
    case RevealExtraCopies: revealExtraCopiesInFinder(); break;
    case StartGateway: MessagingGatewayService::shared().startGateway(); break;
    case DownloadLatest: AppUpdateService::shared().openDownload(); break;
    case None: break;
    }
    refreshHealthStrip();
}

void HealthState::recheckPermissions()
{
    refreshHealthStrip();
    if (permissionGrantPendingExpandRefresh)
        beginPermissionGrantWatch();
}

void HealthState::beginPermissionGrantWatch()
{
    permissionGrantPendingExpandRefresh = true;
    checkPermissionGrant(mostGrantChecks);
}

void HealthState::checkPermissionGrant(int checksLeft)
{
    m_permissionGrantWatchTask.start(*Platform::current().clock, grantCheckInterval, [this, checksLeft] {
        refreshHealthStrip();
        if (std::ranges::none_of(healthStripItems(), HealthStripPolicy::asksForPermission))
            permissionGrantPendingExpandRefresh = false;
        else if (checksLeft > 1)
            checkPermissionGrant(checksLeft - 1);
    });
}

void HealthState::refreshTCCPoisonState(PresentIfBlocked present)
{
    if (std::exchange(m_isLookingForCopies, true)) { // that look may be too early for what was just done
        m_nextLookForCopies = std::max(present, m_nextLookForCopies.value_or(PresentIfBlocked::No));
        return;
    }
    Background::run(this, ExtraBrillhavenProbe::scan, [this, present](const ExtraCopyReport &report) {
        m_isLookingForCopies = false;
        if (const auto next = std::exchange(m_nextLookForCopies, {}))
            refreshTCCPoisonState(*next);
        applyCopyReport(report, present);
    });
}

void HealthState::applyCopyReport(const ExtraCopyReport &report, PresentIfBlocked present)
{
    const bool isBlocked = HealthStripPolicy::isTalkBlocked(report);
    setTccPoisonReport(report);
    setTccTalkBlocked(isBlocked);
    rebuildStrip();
    if (isBlocked && present == PresentIfBlocked::Yes)
        Q_EMIT repairWindowWanted();
}

bool HealthState::denyTalkIfPoisoned()
{
    // A key press can't wait for the disk: the last look decides, and a new one serves the next press.
    refreshTCCPoisonState(PresentIfBlocked::No);
    if (!tccTalkBlocked())
        return false;
    Q_EMIT repairWindowWanted();
    const QString why = u"Talk is off until the other Brillhaven copies have ended"_s;
    m_app.activity()->setStatusMessage(why);
    m_app.activity()->pushActivity(ActivityKind::Error, u"Talk blocked"_s, why);
    return true;
}

void HealthState::quitTCCPoisonCopies()
{
    ExtraBrillhavenProbe::quitExtras(ExtraBrillhavenProbe::scan());
    refreshTCCPoisonState(PresentIfBlocked::Yes);
    beginPermissionGrantWatch();
}

void HealthState::revealExtraCopiesInFinder()
{
    QStringList paths;
    for (const ExtraBrillhavenCopy &copy : ExtraBrillhavenProbe::scan().extras.mid(0, mostRevealedCopies))
        paths << copy.path;
    if (paths.isEmpty())
        return openPreferredCopy();
    KeyFocus::shared().beforeOpening(KeyFocus::Opening::ForPress);
    Platform::current().opener->reveal(paths);
}

#include "moc_HealthState.cpp"
