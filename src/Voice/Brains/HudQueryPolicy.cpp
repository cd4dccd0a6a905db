/*
 * Recognises a browser by lowercase fragments in the bundle identifier, the app's name or the
 * window's title; one match in any of them is enough.
 */
#include "Voice/Brains/HudQueryPolicy.h"

#include "Platform/Text.h"

bool HudQueryPolicy::isBrowserUnderlay(const QString &appName, const QString &bundleId, const QString &windowTitle)
{
    static constexpr QStringView identifiers[] = {u"safari", u"chrome",   u"firefox", u"arc",   u"brave",   u"edge",
                                                  u"orion",  u"chromium", u"zen",     u"opera", u"vivaldi", u"dia"};
    static constexpr QStringView names[] = {u"safari", u"chrome", u"firefox", u"arc", u"brave", u"edge"};
    // These name sites, not browsers, so a window of an unlisted app counts too if its title holds
    // "reddit.com".
    static constexpr QStringView titles[] = {u"x.com", u"twitter", u" instagram", u"reddit.com", u"youtube"};
    return Text::containsAny(bundleId.toLower(), identifiers) || Text::containsAny(appName.toLower(), names)
        || Text::containsAny(windowTitle.toLower(), titles);
}
