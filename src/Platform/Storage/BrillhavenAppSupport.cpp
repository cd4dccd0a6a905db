/*
 * Gives the platform's data folder, or its temporary folder if that is empty.
 */
#include "Platform/Storage/BrillhavenAppSupport.h"

#include "Platform/Platform.h"

QString BrillhavenAppSupport::applicationSupportDirectory()
{
    const Folders &folders = Platform::current().folders;
    return folders.data.isEmpty() ? folders.temporary : folders.data;
}
