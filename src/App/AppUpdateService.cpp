/*
 * Opens the published download address with the platform's opener, and gets the shared service
 * from the platform too.
 */
#include "App/AppUpdateService.h"

#include "Platform/Opener.h"
#include "Platform/Platform.h"

AppUpdateService &AppUpdateService::shared()
{
    return Platform::current().shared<AppUpdateService>();
}

void AppUpdateService::openDownload() const
{
    Platform::current().opener->open(downloadURL());
}

#include "moc_AppUpdateService.cpp"
