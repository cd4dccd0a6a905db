#include "App/Health/HealthStripPolicy.h"

#include "App/Copies/PermissionHealthCopy.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using HealthStripPolicy::Findings;
using InstallPathPolicy::shownPath;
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

static bool mayPermissionsBeStuck(const Findings &findings)
{
    return findings.permissionsCanGoStale
        && (findings.launchIdentityChanged || !findings.microphoneAuthorized || !findings.accessibilityTrusted);
}

static HealthStripItem tccResetHealthItem(const QString &path)
{
    const QString detail = "Permissions stuck after an update? Copy the reset commands, run them in Terminal, then "
                           "turn Brillhaven back on in System Settings. Confirm the row is "
                           "/Applications/Brillhaven.app. This copy is requesting: "_L1
        + shownPath(path);
    return {u"tcc-reset"_s, u"Permissions stuck after update?"_s, detail, Info, u"Copy reset"_s, CopyTCCReset};
}

static std::optional<HealthStripItem> installPathIssue(const ExtraCopyReport &report)
{
    const auto item = [&report](const QString &title, const QString &detail, HealthStripItem::Severity severity) {
        return HealthStripItem{u"install-path"_s, title,        detail.arg(shownPath(report.selfPath)),
                               severity,          u"Dismiss"_s, DismissInstallWarning};
    };
    const QString elsewhere = u"Not installed in Applications"_s;
    switch (report.selfKind) {
    case InstallPathKind::PreferredApplications: return std::nullopt;
    case InstallPathKind::UserApplications:
        return item(elsewhere, u"Mic and Accessibility stick better from /Applications/Brillhaven.app. Now: %1"_s,
                    Info);
    case InstallPathKind::OtherApp:
        return item(elsewhere, u"Mic and Accessibility stick better from /Applications. Now: %1"_s, Info);
    default:
        return item(u"Unstable install path"_s,
                    u"Running from %1 — TCC (mic/AX) can reset. Prefer /Applications/Brillhaven.app."_s, Warn);
    }
}

bool HealthStripPolicy::isTalkBlocked(const ExtraCopyReport &report)
{
    return !report.extras.isEmpty() || report.selfKind != InstallPathKind::PreferredApplications;
}

QList<HealthStripItem> HealthStripPolicy::items(const Findings &findings)
{
    const QString &path = findings.copies.selfPath;
    const QString openSettings = u"Open Settings"_s;
    QList<HealthStripItem> items;
    if (isTalkBlocked(findings.copies))
        items << extraCopiesHealthItem(findings.copies);
    if (!findings.accessibilityTrusted)
        items.append({u"ax"_s, u"Accessibility needed"_s, PermissionHealthCopy::accessibilityDetail(path), Danger,
                      openSettings, OpenAccessibility});
    if (!findings.microphoneAuthorized)
        items.append({u"mic"_s, u"Microphone needed"_s, PermissionHealthCopy::microphoneDetail(path), Warn,
                      openSettings, OpenMicrophone});
    if (mayPermissionsBeStuck(findings))
        items << tccResetHealthItem(path);
    if (!findings.speechAuthorized)
        items.append({u"speech"_s, u"Speech recognition"_s, u"Local dictation works better with Speech authorized."_s,
                      Info, openSettings, OpenSpeech});
    if (findings.availableUpdate)
        items.append(
            {u"update-available"_s, u"Update ready"_s, *findings.availableUpdate, Warn, u"Download"_s, DownloadLatest});
    if (findings.warnsAboutInstallPath && findings.copies.extras.isEmpty()) {
        if (const auto issue = installPathIssue(findings.copies))
            items << *issue;
    }
    return items;
}

bool HealthStripPolicy::asksForPermission(const HealthStripItem &item)
{
    return Text::isAmong(item.id, {u"ax", u"mic", u"speech"});
}
