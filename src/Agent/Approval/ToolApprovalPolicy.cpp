#include "Agent/Approval/ToolApprovalPolicy.h"

#include "Platform/Text.h"
#include "Safety/AskBeforeOpening.h"
#include "Safety/AskBeforeWriting.h"
#include "Safety/HostWorkspacePaths.h"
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

static QString firstText(const QJsonObject &args, std::initializer_list<QStringView> names)
{
    for (const QStringView name : names) {
        if (args[name].isString())
            return args[name].toString();
    }
    return {};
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
    const bool isWritten = now.written.contains(place);
    // A stranger's page may load what was written beside it.
    return ((now.hasWritten || isWritten) && AskBeforeOpening::callsHome(place))
            || (isWritten && AskBeforeOpening::mayNameAddresses(place))
        ? std::optional(u"This file could carry away what was read"_s)
        : std::nullopt;
}

Read ToolApprovalPolicy::readBy(const QString &tool)
{
    const BrainTool *record = BrainTools::find(tool);
    return record && record->readsOthersText ? Read::OthersText : Read::Nothing;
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

bool ToolApprovalPolicy::asksAlways(const QString &tool)
{
    return asks(tool, Asks::Always);
}

std::optional<QString> ToolApprovalPolicy::reasonToAskInAuto(const QString &tool, const QJsonObject &args,
                                                             const Circumstances &now)
{
    const QString &workspace = now.workspace;
    if (tool == "open_path"_L1) {
        for (const QJsonValue &value : args) {
            if (const auto reason = reasonToAskBeforeOpening(value.toString(), now))
                return reason;
        }
        return std::nullopt;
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
