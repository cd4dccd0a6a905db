/*
 * Finds out what the messaging gateway can be started from, and puts together the environment for
 * its process. `Places::current` collects the folders, script candidates and Node pin, which
 * `find` then takes as plain values. `gatewayProcessEnvironment` begins with this program's own
 * environment and writes the channel settings over it. A variable that is not written therefore
 * keeps its inherited value, which is why channels that are off are written out as well.
 */
#include "Channels/GatewayLaunch.h"

#include "Channels/ChannelAllowlists.h"
#include "Channels/MessagingGatewayPolicy.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Platform/Storage/Paths.h"
#include "Settings/ChannelSettings.h"

#include <QFileInfo>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

GatewayLaunch::Places GatewayLaunch::Places::current()
{
    const Platform &platform = Platform::current();
    const PreferenceStore &standard = platform.preferences->standard();
    QStringList bundled;
    for (const QUrl &bundle : BrillhavenResourceBundle::candidateURLs(platform.bundle))
        bundled << bundle.toLocalFile() + "/gateway/gateway.mjs"_L1;
    return {.home = platform.folders.home,
            .resourceFolder = platform.bundle.resourceFolder,
            .scriptCandidates = MessagingGatewayPolicy::gatewayScriptCandidates(
                platform.folders.home, platform.bundle.path, bundled, qEnvironmentVariable("BRILLHAVEN_GATEWAY_ROOT")),
            .pin = {standard.text(u"brillhaven.nodeBinaryPath").value_or(QString()),
                    standard.text(u"brillhaven.nodeBinarySHA256").value_or(QString())}};
}

GatewayLaunch GatewayLaunch::find(const Places &places)
{
    GatewayLaunch launch{.nodePath = NodeBinaryPolicy::resolveNodePath(places.pin, places.home)};
    // The order of the candidates is their rank: the first existing script that passes the check
    // ends the search. If the first is absent, the second refused and the third accepted,
    // `scriptPath` is the third and `refusedScriptPath` the second. An absent file is not reported
    // as refused.
    for (const QString &script : places.scriptCandidates) {
        if (!QFileInfo(script).isFile())
            continue;
        if (MessagingGatewayPolicy::isSafeLaunchPath(script, places.home, places.resourceFolder)) {
            launch.scriptPath = script;
            launch.hasModules = QFileInfo::exists(Paths::parent(script) + "/node_modules"_L1);
            break;
        }
        // Keeps the first refused script when several are refused.
        launch.refusedScriptPath = launch.refusedScriptPath.value_or(script);
    }
    return launch;
}

static bool hasWildcard(const QString &allowlist)
{
    return AllowlistTokens::split(allowlist).contains("*"_L1);
}

static void applyTelegramPairing(QProcessEnvironment &variables, const QDateTime &now)
{
    // A code that expires exactly now is no longer valid. Without a valid one, an empty code and
    // the time 0 are still written, so that no inherited pairing values get through.
    const bool isValid = !telegramPairingCode().isEmpty() && telegramPairingExpiresAt() > now;
    variables.insert(u"TELEGRAM_PAIRING_CODE"_s, isValid ? telegramPairingCode() : QString());
    variables.insert(u"TELEGRAM_PAIRING_EXPIRES_AT"_s,
                     QString::number(isValid ? telegramPairingExpiresAt().toMSecsSinceEpoch() : 0));
}

static void applyTelegramEnvironment(GatewayLaunch::Environment &environment, const QDateTime &now)
{
    QProcessEnvironment &variables = environment.variables;
    // A "*" is refused aloud only while the channel is on; when it is off, the list does not
    // matter.
    const bool isRefused = telegramEnabled() && hasWildcard(telegramAllowlistRaw());
    if (isRefused)
        environment.refusal = u"Telegram allowlist * is refused. Pair with a code or list numeric user ids."_s;
    if (isRefused || !telegramEnabled()) {
        // Both are overwritten, not left out, since the inherited environment may hold a token.
        variables.insert(u"TELEGRAM_ENABLED"_s, u"0"_s);
        variables.insert(u"TELEGRAM_BOT_TOKEN"_s, {});
        return;
    }
    // Without a token in the settings, neither variable is touched, and what the program's own
    // environment says about them reaches the gateway.
    if (const QString token = telegramBotToken().trimmed(); !token.isEmpty()) {
        variables.insert(u"TELEGRAM_ENABLED"_s, u"1"_s);
        variables.insert(u"TELEGRAM_BOT_TOKEN"_s, token);
    }
    // The list goes over as it was typed, but it holds no "*" here, as that case has returned
    // above.
    variables.insert(u"TELEGRAM_ALLOWED_USERS"_s, telegramAllowlistRaw());
    applyTelegramPairing(variables, now);
}

GatewayLaunch::Environment GatewayLaunch::gatewayProcessEnvironment(int port, const QDateTime &now)
{
    Environment environment{QProcessEnvironment::systemEnvironment(), {}};
    environment.variables.insert(u"BRILLHAVEN_GATEWAY_PORT"_s, QString::number(port));
    environment.variables.insert(u"BRILLHAVEN_GATEWAY_HOST"_s, u"127.0.0.1"_s);
    environment.variables.insert(u"BRILLHAVEN_AUTOMATION_URL"_s, MessagingGatewayPolicy::automationURL.toString());
    applyTelegramEnvironment(environment, now);
    environment.variables.insert(u"IMESSAGE_ENABLED"_s, u"0"_s); // it exists on other systems only
    return environment;
}
