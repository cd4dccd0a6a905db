/*
 * Puts together the Linux implementation of every facility that the platform offers here.
 * `ofThisSystem()` builds them in order of need: folders and bundle first, then the X connection,
 * screens and keys, then what depends on their scale or paths. Several facilities get the platform
 * itself while it is still being filled. Process-wide objects for folders, motion and the screen
 * lock are set up along the way. `openStoresOfThisSystem()` adds preferences and secrets in a
 * separate step.
 */
#include "Platform/Platform.h"

#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Linux/AtSpi/AtSpiAccessibility.h"
#include "Platform/Linux/Desktop/DesktopAlerts.h"
#include "Platform/Linux/Desktop/DesktopApplications.h"
#include "Platform/Linux/Desktop/DesktopKeyring.h"
#include "Platform/Linux/Desktop/DesktopNotifications.h"
#include "Platform/Linux/Desktop/DesktopOpener.h"
#include "Platform/Linux/Desktop/DesktopPasteboard.h"
#include "Platform/Linux/Desktop/DesktopScreens.h"
#include "Platform/Linux/Desktop/DesktopTray.h"
#include "Platform/Linux/Desktop/KeyringSecrets.h"
#include "Platform/Linux/Desktop/PortalMotionSetting.h"
#include "Platform/Linux/Desktop/ScreenSaverWatch.h"
#include "Platform/Linux/Desktop/SessionLockHint.h"
#include "Platform/Linux/DevicePermissions.h"
#include "Platform/Linux/FilePreferences.h"
#include "Platform/Linux/LinuxHostLoad.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/Organizer/DesktopCalendar.h"
#include "Platform/Linux/Organizer/DesktopMail.h"
#include "Platform/Linux/Organizer/MarkdownNotes.h"
#include "Platform/Linux/Sound/FliteVoice.h"
#include "Platform/Linux/Sound/PulseMicrophone.h"
#include "Platform/Linux/Sound/PulseSounds.h"
#include "Platform/Linux/Sound/PulseSpeaker.h"
#include "Platform/Linux/Sound/SoundServer.h"
#include "Platform/Linux/Sound/SphinxSpeech.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Linux/SystemPlaces.h"
#include "Platform/Linux/SystemPower.h"
#include "Platform/Linux/Terminals/LinuxTerminals.h"
#include "Platform/Linux/X11/X11Windows.h"
#include "Platform/Linux/X11/XKeys.h"
#include "Platform/Linux/X11/XLockerWatch.h"
#include "Platform/Linux/X11/XScreenCapture.h"
#include "Platform/Storage/UserFolders.h"

#include <QDBusConnection>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

std::unique_ptr<Platform> Platform::ofThisSystem()
{
    AtSpiAccessibility::keepQtFromHanging();
    auto platform = std::make_unique<Platform>(std::make_unique<SystemClock>());
    platform->folders = SystemPlaces::folders(); // first: other facilities keep their files there
    // This object is shared by the whole process and isn't part of the platform. Its documents
    // folder is needed again below, for the notes.
    UserFolders &userFolders = UserFolders::shared();
    userFolders.desktop = QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
    userFolders.documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    userFolders.downloads = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
    userFolders.pictures = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    userFolders.music = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
    userFolders.videos = QStandardPaths::writableLocation(QStandardPaths::MoviesLocation);
    platform->bundle = SystemPlaces::bundle();
    platform->processes = std::make_unique<LinuxProcesses>();
    // The screens get a bare reference, which doesn't keep the connection alive. Once this
    // function returns, only copies of the shared pointer do.
    const auto x = std::make_shared<XConnection>();
    platform->screens = std::make_unique<DesktopScreens>(*x);
    platform->keys = std::make_unique<XKeys>(x, *platform->clock);
    // The screens must exist by now, as their main scale is read here. The local keeps the type
    // `X11Windows` until the signal is connected, because `followClick` belongs to that class;
    // after the move it is null.
    auto windows = std::make_unique<X11Windows>(platform->screens->main().scale);
    QObject::connect(platform->keys.get(), &Keys::leftButtonPressed, windows.get(), &X11Windows::followClick);
    platform->windows = std::move(windows);
    const QString files = platform->bundle.resourceFolder + "/Brillhaven_Brillhaven.bundle"_L1;
    // Gets the platform half filled: what is assigned further down isn't there yet, so a
    // constructor called here can't use it. The same goes for mail, calendar, notes and terminals,
    // each with a little more in place.
    platform->applications = std::make_unique<DesktopApplications>(*platform, files + "/applications.json"_L1);
    platform->notifications = std::make_unique<DesktopNotifications>(files + "/AppIcon.png"_L1);
    platform->alerts = std::make_unique<DesktopAlerts>();
    platform->tray = std::make_unique<DesktopTray>();
    platform->opener = std::make_unique<DesktopOpener>();
    platform->pasteboard = std::make_unique<DesktopPasteboard>();
    platform->mail = std::make_unique<DesktopMail>(*platform);
    platform->hostLoad = std::make_unique<LinuxHostLoad>();
    platform->power = std::make_unique<SystemPower>(QDBusConnection::systemBus());
    // Not stored in the platform. It works on the shared motion setting, as the three watchers
    // below work on the shared lock.
    new PortalMotionSetting(ReducedMotion::shared(), QDBusConnection::sessionBus());
    ScreenLock &lock = ScreenLock::shared();
    // Connected before the watchers are made, so that a lock which they report at once would
    // already reach the keys. The keys are also the context of the connection: it ends with them,
    // and the captured reference is never used afterwards.
    QObject::connect(&lock, &ScreenLock::keysChanged, platform->keys.get(),
                     [&lock, &keys = *platform->keys] { keys.setIgnoresPresses(lock.areKeysHeld()); });
    new ScreenSaverWatch(lock, QDBusConnection::sessionBus());
    new SessionLockHint(lock, QDBusConnection::systemBus());
    new XLockerWatch(lock);
    platform->accessibility = std::make_unique<AtSpiAccessibility>(platform->screens->main().scale);
    platform->screenCapture = std::make_unique<XScreenCapture>();
    platform->calendar = std::make_unique<DesktopCalendar>(*platform);
    // Depends on the documents folder set above: with `/home/me/Documents` the notes are in
    // `/home/me/Documents/Notes`.
    platform->notes = std::make_unique<MarkdownNotes>(*platform, userFolders.documents + "/Notes"_L1);
    platform->terminals = std::make_unique<LinuxTerminals>(*platform);
    // One server object for microphone, sounds and speaker. The local pointer ends with this
    // function, so the object lives as long as the last copy they hold.
    const auto soundServer = std::make_shared<SoundServer>();
    platform->microphone = std::make_unique<PulseMicrophone>(soundServer);
    platform->sounds = std::make_unique<PulseSounds>(soundServer);
    platform->speaker = std::make_unique<PulseSpeaker>(soundServer);
    platform->systemVoice = std::make_unique<FliteVoice>();
    platform->systemSpeech = std::make_unique<SphinxSpeech>();
    // Must come after the microphone, which is dereferenced here.
    platform->permissions = std::make_unique<DevicePermissions>(*platform->microphone);
    return platform;
}

void Platform::openStoresOfThisSystem()
{
    // Needs `folders.settings`, so the folders must be set before. The path is read at the time of
    // this call, and a change made to it since `ofThisSystem()` counts. A second call replaces
    // both stores.
    preferences = std::make_unique<FilePreferences>(folders.settings);
    secrets =
        std::make_unique<KeyringSecrets>(std::make_unique<DesktopKeyring>(), folders.settings + "/secrets.json"_L1);
}
