#include "App/Health/HealthStripPolicy.h"

#include "App/Copies/PermissionHealthCopy.h"

using namespace Qt::StringLiterals;
using HealthStripPolicy::Findings;
using enum HealthStripItem::Severity;
using enum HealthStripAction;

static HealthStripItem extraCopiesHealthItem(const ExtraCopyReport &report)
{
    const QList<ExtraBrillhavenCopy> thisCopy{{.path = report.selfPath, .kind = report.selfKind, .isRunning = true}};
    const bool canQuit = !report.runningExtras().isEmpty();
    return {u"extra-copies"_s,
            u"Talk blocked — extra Brillhaven copies"_s,
            PermissionHealthCopy::extraCopiesDetail(report.extras.isEmpty() ? thisCopy : report.extras),
            Danger,
            canQuit ? u"Quit extras"_s : u"Show extras"_s,
            canQuit ? QuitExtraCopies : RevealExtraCopies};
}

bool HealthStripPolicy::isTalkBlocked(const ExtraCopyReport &report)
{
    return !report.extras.isEmpty() || report.selfKind != InstallPathKind::PreferredApplications;
}

QList<HealthStripItem> HealthStripPolicy::items(const Findings &findings)
{
    QList<HealthStripItem> items;
    if (isTalkBlocked(findings.copies))
        items << extraCopiesHealthItem(findings.copies);
    if (!findings.microphoneAuthorized)
        items.append({u"mic"_s, u"Microphone needed"_s, PermissionHealthCopy::microphoneDetail(), Warn,
                      u"Open Settings"_s, OpenMicrophone});
    if (findings.gatewayHasDied)
        items.append({u"gateway"_s, u"Telegram has stopped"_s, u"Your messages wait until it runs again."_s, Warn,
                      u"Start again"_s, StartGateway});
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
    return item.id == "mic"_L1;
}
