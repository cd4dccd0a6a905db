/*
 * Keeps the health strip in step with the microphone permission, the messaging gateway and
 * available updates. refreshHealthStrip() collects the findings, HealthStripPolicy turns them into
 * items, and handleHealthStripAction() carries out the action of one. A permission is granted
 * outside the program, so a watch refreshes the strip repeatedly until the request for it has gone
 * or the checks run out.
 */
#include "App/Health/HealthState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Health/HealthStripPolicy.h"
#include "App/Updates/AppUpdateService.h"
#include "Channels/MessagingGatewayService.h"
#include "Dictation/PermissionDoctor.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"

#include <QPointer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto grantCheckInterval = 400ms;
// 50 checks at 400 ms each make a watch of about 20 seconds.
constexpr int mostGrantChecks = 50;

HealthState::HealthState(AppState &app) : m_app(app)
{
    const MessagingGatewayService &gateway = MessagingGatewayService::shared();
    // The strip is refreshed on both changes, so the item also goes away when the gateway runs
    // again; only a stop is told as news.
    connect(&gateway, &MessagingGatewayService::hasDiedChanged, this, [this, &gateway] {
        refreshHealthStrip();
        if (gateway.hasDied())
            m_app.activity()->tellNews(u"Telegram has stopped"_s);
    });
    connect(&gateway, &MessagingGatewayService::telegramProblemChanged, this, &HealthState::refreshHealthStrip);
}

void HealthState::refreshHealthStrip()
{
    const AppUpdateService &updates = AppUpdateService::shared();
    const QList<HealthStripItem> items = HealthStripPolicy::items({
        .microphoneAuthorized = Platform::current().permissions->isGranted(Permission::Microphone),
        .gatewayHasDied = MessagingGatewayService::shared().hasDied(),
        .isTelegramTokenWrong = MessagingGatewayService::shared().telegramProblem() == "wrong token"_L1,
        .availableUpdate = updates.isOutdated() ? std::optional(updates.lastCheckDetail()) : std::nullopt,
    });
    // Compared first, so that an unchanged list is not published again.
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
                // The picker may report back after the activity state is gone, hence the QPointer.
                if (activity)
                    activity->setStatusMessage(reason);
            }); // the settings for permissions would not help without a device
        else
            PermissionDoctor::openMicrophoneSettings();
        beginPermissionGrantWatch();
        break;
    case StartGateway: MessagingGatewayService::shared().startGateway(); break;
    case DownloadLatest: AppUpdateService::shared().openDownload(); break;
    case None: break;
    }
    refreshHealthStrip();
}

void HealthState::recheckPermissions()
{
    refreshHealthStrip();
    // Starts a new full watch, but only while a grant is still outstanding.
    if (permissionGrantPendingExpandRefresh)
        beginPermissionGrantWatch();
}

void HealthState::beginPermissionGrantWatch()
{
    // Stays set when the checks run out, so that recheckPermissions() can take up the watch again.
    permissionGrantPendingExpandRefresh = true;
    checkPermissionGrant(mostGrantChecks);
}

void HealthState::checkPermissionGrant(int checksLeft)
{
    // Each check schedules the next with one fewer left. Started with 50, the last one runs with
    // checksLeft at 1 and schedules nothing.
    m_permissionGrantWatchTask.start(*Platform::current().clock, grantCheckInterval, [this, checksLeft] {
        refreshHealthStrip();
        // The strip itself tells whether the permission is still missing, so it has to be
        // refreshed just before.
        if (std::ranges::none_of(healthStripItems(), HealthStripPolicy::asksForPermission))
            permissionGrantPendingExpandRefresh = false;
        else if (checksLeft > 1)
            checkPermissionGrant(checksLeft - 1);
    });
}

#include "moc_HealthState.cpp"
