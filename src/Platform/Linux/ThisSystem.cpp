#include "Platform/Platform.h"

#include "Platform/Linux/DesktopScreens.h"
#include "Platform/Linux/FilePreferences.h"
#include "Platform/Linux/SystemClock.h"

std::unique_ptr<Platform> Platform::ofThisSystem()
{
    auto platform = std::make_unique<Platform>(std::make_unique<SystemClock>());
    platform->preferences = std::make_unique<FilePreferences>(platform->folders.settings);
    platform->screens = std::make_unique<DesktopScreens>();
    return platform;
}
