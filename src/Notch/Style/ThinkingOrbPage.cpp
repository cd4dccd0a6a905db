/*
 * Looks for the orb page by way of the main bundle and the resource bundle located from it.
 * Nothing is cached, so each failed call logs again.
 */
#include "Notch/Style/ThinkingOrbPage.h"

#include "Island/Orb/ThinkingOrbBundle.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"

QUrl ThinkingOrbPage::locate()
{
    const Bundle &main = Platform::current().bundle;
    const std::optional<QUrl> page = ThinkingOrbBundle::pageURL(main, BrillhavenResourceBundle::locate(main));
    if (!page)
        log(u"[ThinkingOrb] missing Resources/ThinkingOrbs/index.html");
    return page.value_or(QUrl());
}

#include "moc_ThinkingOrbPage.cpp"
