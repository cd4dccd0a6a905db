#include "Platform/Platform.h"

#include "Platform/Linux/DesktopKeyring.h"
#include "Platform/Linux/DesktopScreens.h"
#include "Platform/Linux/FilePreferences.h"
#include "Platform/Linux/KeyringSecrets.h"
#include "Platform/Linux/LinuxProcesses.h"
#include "Platform/Linux/SystemClock.h"
#include "Platform/Linux/SystemPlaces.h"
#include "Platform/Linux/XKeys.h"

std::unique_ptr<Platform> Platform::ofThisSystem()
{
    auto platform = std::make_unique<Platform>(std::make_unique<SystemClock>());
    platform->folders = SystemPlaces::folders(); // others keep their files there
    platform->bundle = SystemPlaces::bundle();
    platform->preferences = std::make_unique<FilePreferences>(platform->folders.settings);
    platform->secrets = std::make_unique<KeyringSecrets>(std::make_unique<DesktopKeyring>(),
                                                         platform->folders.settings + QStringLiteral("/secrets.json"));
    platform->processes = std::make_unique<LinuxProcesses>();
    platform->screens = std::make_unique<DesktopScreens>();
    const auto x = std::make_shared<XConnection>();
    platform->keys = std::make_unique<XKeys>(x, *platform->clock);
    return platform;
}
