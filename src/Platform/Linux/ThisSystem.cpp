#include "Platform/Platform.h"

#include "Platform/Linux/DesktopScreens.h"
#include "Platform/Linux/SystemClock.h"

std::unique_ptr<Platform> Platform::ofThisSystem()
{
    auto platform = std::make_unique<Platform>(std::make_unique<SystemClock>());
    platform->screens = std::make_unique<DesktopScreens>();
    return platform;
}
