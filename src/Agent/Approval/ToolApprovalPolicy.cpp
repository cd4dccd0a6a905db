#include "Agent/Approval/ToolApprovalPolicy.h"

#include "Agent/Approval/PendingInvocation.h"
#include "Platform/Text.h"
#include "Safety/AskBeforeOpening.h"
#include "Safety/AskBeforeWriting.h"
#include "Safety/HostWorkspacePaths.h"
#include "Safety/SidecarPolicy.h"
#include "Tools/BrainTool.h"
#include "Windows/MacAppLauncher.h"
#include "Windows/PathOpening.h"

#include <QFileInfo>
#include <QUrl>

using namespace Qt::StringLiterals;
using ToolApprovalPolicy::Circumstances;
using ToolApprovalPolicy::Read;
using Asks = BrainTool::Asks;
using AtPath = BrainTool::AtPath;

constexpr QStringView hardDenyPatterns[] = {u"rm -rf / ",
                                            u"rm -rf /*",
                                            u"mkfs",
                                            u"diskutil erase",
                                            u":(){",
                                            u"fork bomb",
                                            u"dd if=/dev/zero",
                                            u"dd if=/dev/random",
                                            u"shutdown ",
                                            u"reboot ",
                                            u"launchctl bootout system",
                                            u"csrutil disable",
                                            u"security delete-keychain",
                                            u"security create-keychain",
                                            u"security default-keychain",
                                            u"security unlock-keychain",
                                            u"security lock-keychain",
                                            u"security set-keychain-settings",
                                            u"security delete-generic-password",
                                            u"security delete-internet-password",
                                            u"security set-key-partition-list",
                                            u"security import ",
                                            u"login.keychain",
                                            u"/library/keychains",
                                            u"open -a keychain",
                                            u"open -a \"keychain access\""};
constexpr QStringView destructivePatterns[] = {
    u"rm -rf",          u"rm -r ",          u"git push --force", u"git push -f",    u"git reset --hard",
    u"drop table",      u"drop database",   u"truncate ",        u"kubectl delete", u"aws s3 rm",
    u"chmod -r 777",    u"curl | sh",       u"curl|sh",          u"wget | sh",      u"sudo ",
    u"security delete", u"defaults delete", u"security ",        u"keychain"};

static QString firstText(const QJsonObject &args, std::initializer_list<QStringView> names)
{
    for (const QStringView name : names) {
        if (args[name].isString())
            return args[name].toString();
    }
    return {};
}

static QString commandString(const QJsonObject &args)
{
    return firstText(args, {u"command", u"cmd", u"script"});
}

static bool asks(const QString &tool, Asks when)
{
    const BrainTool *record = BrainTools::find(tool);
    return record && record->asks == when;
}

/// Judges the very file that the tool will write.
static bool looksDangerousPath(const QJsonObject &args, const QString &workspace)
{
    using namespace HostWorkspaceTools;
    const QString path = firstText(args, {u"path", u"file", u"filepath"});
    const QString folder = workspaceFolder(workspace);
    return !path.isEmpty() && AskBeforeWriting::isNeededFor(resolve(path, folder), folder);
}

static std::optional<QString> reasonToAskBeforeOpening(const QString &target, const Circumstances &now)
{
    const auto address = MacAppLauncher::normalizeURLString(target);
    const QUrl url(address.value_or(QString()));
    if (address && !url.isLocalFile()) {
        return AskBeforeOpening::isNeededFor(*address, now.said)
            ? std::optional(u"Its address could carry away what was read"_s)
            : std::nullopt;
    }
    const QString path = address ? url.toLocalFile() : MacAppLauncher::expandUserPath(target);
    const QString place = HostWorkspaceTools::realPath(QFileInfo(path).absoluteFilePath());
    return now.written.contains(place) && AskBeforeOpening::callsHome(place)
        ? std::optional(u"This page could carry away what was read"_s)
        : std::nullopt;
}

/// Whether no agent gets an order.
static bool stopsOrOpens(const QJsonObject &args)
{
    const QString mode = args["mode"_L1].toString().toLower();
    return mode.contains("stop"_L1)
        || (args["message"_L1].toString().trimmed().isEmpty() && !mode.contains("sidecar"_L1));
}

Read ToolApprovalPolicy::readBy(const QString &tool)
{
    const BrainTool *record = BrainTools::find(tool);
    if (!record || !record->onlyReads)
        return Read::Nothing;
    const bool isOthersText = record->topics & (BrainTool::Mail | BrainTool::Calendar | BrainTool::Screen);
    return isOthersText ? Read::OthersText : Read::Nothing;
}

QString ToolApprovalPolicy::actsAs(const QString &tool, const QJsonObject &args)
{
    const BrainTool *record = BrainTools::find(tool);
    const bool opensPath = tool == "open_app"_L1 && MacAppLauncher::isPathOrURL(args["name"_L1].toString());
    return opensPath ? u"open_path"_s : record ? record->name.toString() : tool;
}

QString ToolApprovalPolicy::placeOf(const QString &tool, const QJsonObject &args, const QString &workspace)
{
    using namespace HostWorkspaceTools;
    if (tool == "bash"_L1)
        return realPath(shellFolder(args["cwd"_L1].toString(), workspace));
    if (BrainTools::atPath(tool) == AtPath::Nothing)
        return {};
    return realPath(resolve(args["path"_L1].toString(), workspaceFolder(workspace)));
}

bool ToolApprovalPolicy::isGated(const QString &tool)
{
    const BrainTool *record = BrainTools::find(tool);
    return record && record->asks != Asks::Never;
}

bool ToolApprovalPolicy::isKnownUngated(const QString &tool)
{
    return asks(tool, Asks::Never);
}

bool ToolApprovalPolicy::changesEmailRules(const QString &tool)
{
    return asks(tool, Asks::Always);
}

bool ToolApprovalPolicy::runsTerminalCommand(const QString &tool, const QJsonObject &args)
{
    const QString command = args["command"_L1].toString();
    return tool == "open_terminal"_L1 ? !command.trimmed().isEmpty()
                                      : tool == "bash"_L1 && SidecarPolicy::needsShell(command);
}

bool ToolApprovalPolicy::needsClick(const QString &tool, const QJsonObject &args)
{
    return runsTerminalCommand(tool, args)
        && (tool != "bash"_L1 || Text::containsAny(commandString(args).toLower(), destructivePatterns));
}

bool ToolApprovalPolicy::mayBeAskedFor(const QString &tool, const QJsonObject &args)
{
    if (tool == "calendar_change"_L1)
        return !args["delete"_L1].toVariant().toBool();
    return PendingInvocation::isStep(tool) || (tool == "bash"_L1 && !needsClick(tool, args));
}

std::optional<QString> ToolApprovalPolicy::hardDeny(const QString &tool, const QJsonObject &args)
{
    if (tool != "bash"_L1)
        return std::nullopt;
    const QString command =
        commandString(args).toLower() + u' '; // so that "rm -rf /" is found, but not "rm -rf /tmp/x"
    for (const QStringView pattern : hardDenyPatterns) {
        if (command.contains(pattern))
            return u"Hard deny: command matches catastrophic pattern (%1)"_s.arg(pattern);
    }
    return std::nullopt;
}

std::optional<QString> ToolApprovalPolicy::reasonToAskInAuto(const QString &tool, const QJsonObject &args,
                                                             const Circumstances &now)
{
    const QString &workspace = now.workspace;
    if (tool == "continue_session"_L1 && stopsOrOpens(args))
        return std::nullopt;
    if (tool == "open_path"_L1) {
        for (const QJsonValue &value : args) {
            if (const auto reason = reasonToAskBeforeOpening(value.toString(), now))
                return reason;
        }
        return std::nullopt;
    }
    if (tool == "bash"_L1) {
        const QString command = commandString(args);
        if (!now.isInspection && !SidecarPolicy::parseHostArgv(command, placeOf(tool, args, workspace)))
            return u"Shell command is not an inspect-only program and needs approval"_s;
        if (Text::containsAny(command.toLower(), destructivePatterns))
            return u"Destructive shell command needs approval"_s;
    }
    if (BrainTools::atPath(tool) == AtPath::Writes) {
        if (looksDangerousPath(args, workspace))
            return u"Write outside project sandbox needs approval"_s;
        if (now.read == Read::OthersText && QFileInfo::exists(placeOf(tool, args, workspace)))
            return u"A text of others may ask for this change"_s;
    }
    if (asks(tool, Asks::Usually))
        return tool + " needs approval before it runs"_L1;
    return std::nullopt;
}
