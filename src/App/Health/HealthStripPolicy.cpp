/*
 * Translates findings into the items of the health strip, without reading any state of its own.
 * The order of the checks is the order in the strip, and with the default findings the list is
 * empty.
 */
#include "App/Health/HealthStripPolicy.h"

using namespace Qt::StringLiterals;
using HealthStripPolicy::Findings;
using enum HealthStripItem::Severity;
using enum HealthStripAction;

QList<HealthStripItem> HealthStripPolicy::items(const Findings &findings)
{
    QList<HealthStripItem> items;
    if (!findings.microphoneAuthorized)
        items.append({u"mic"_s, u"Microphone needed"_s, u"Talk and Type need the mic."_s, Warn, u"Open Settings"_s,
                      OpenMicrophone});
    if (findings.gatewayHasDied)
        items.append({u"gateway"_s, u"Telegram has stopped"_s, u"Your messages wait until it runs again."_s, Warn,
                      u"Start again"_s, StartGateway});
    // No button text or action is given, as the new token has to be entered by the user in the
    // settings.
    if (findings.isTelegramTokenWrong)
        items.append({u"telegram-token"_s, u"Telegram refuses your bot's token"_s,
                      u"Your messages wait until you save a new one in Settings → Advanced → Channels."_s, Warn});
    if (findings.availableUpdate)
        items.append(
            {u"update-available"_s, u"Update ready"_s, *findings.availableUpdate, Warn, u"Download"_s, DownloadLatest});
    return items;
}

bool HealthStripPolicy::asksForPermission(const HealthStripItem &item)
{
    // Must match the id given in items(); otherwise the watch for a grant would stop at its first
    // check.
    return item.id == "mic"_L1;
}
