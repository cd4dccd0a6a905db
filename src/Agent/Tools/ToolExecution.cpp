#include "Agent/Tools/ToolExecution.h"

#include "Agent/Approval/ToolApprovalPolicy.h"
#include "Agent/Tools/NamedPath.h"
#include "Agent/Tools/ToolArguments.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Channels/RemoteChannelPolicy.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Safety/HostCommand.h"
#include "Safety/OutsideText.h"
#include "Safety/SecretText.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Tools/BrainTool.h"
#include "Voice/Recovery/ProviderCLIToolOutput.h"
#include "Windows/PathOpening.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Decision = ToolApprovalGate::Decision;
using RivuderoToolLoop::shownToolName;

constexpr QStringView afterFailure = u"not tried, as the step before it failed.";

/// Where a new agent or terminal begins. A brain knows projects by name, and guesses where the folder lies.
static QString projectNamed(const QString &cwd, const QString &folder)
{
    const QString place = NamedPath::find(cwd, folder);
    const QString project = FileStamp::of(place) ? place : NamedPath::find(Paths::lastComponent(place), folder);
    const QString &home = Platform::current().folders.home;
    return FileStamp::of(project)
        ? project
        : AgentWorkspacePolicy::folderInUsualPlaces(Paths::lastComponent(place), home).value_or(place);
}

/// On the Desktop, unless the name or the parent says more. Names with ".." stay as they are, and are refused.
static QString newFolder(QString name, const QString &parent, const QString &folder)
{
    if (Text::startsWithAny(name, {u"/", u"~", u"$HOME/", u"file://"}))
        name = HostWorkspaceTools::expand(name);
    else
        name = (Text::isAmong(parent, {u"", u"~"}) ? QString() : parent + u'/') + name.replace(u':', u'-');
    if (name.split(u'/').contains(".."_L1))
        return name;
    const QString &desktop = UserFolders::shared().desktop;
    const QString above = Paths::parent(name);
    const QString place = above.isEmpty() ? desktop : NamedPath::find(above, folder, desktop);
    return Paths::standardized(place + u'/' + Paths::lastComponent(name), {});
}

/// "cd lantern && ls" and "git -C lantern log" name their "cwd" in the command, as brains write by habit. It stays there if
/// a part of the command runs elsewhere.
static void moveFolderOut(QJsonObject &args)
{
    static const Expression inFolder(
        uR"(\A\s*(?:cd|(git)\s+-C)\s+("[^"$`\\]+"|'[^']+'|[^\s"'$`\\&;|<>*?(){}]+)(?(1)\s|\s*&&)\s*(?=\S))");
    const QString command = args.value("command"_L1).toString();
    const auto match = inFolder->match(command);
    if (!match.hasMatch())
        return;
    static const Expression leaving(uR"([^&]&\s+\S|\bcd\s+-)"); // "cd a && make & rm b", "cd a && make; cd -"
    const QString rest = command.sliced(match.capturedEnd());
    const bool isGit = match.hasCaptured(1);
    if (isGit ? !HostCommand::isPlain(rest) : rest.contains(leaving))
        return;
    const QString folder = match.captured(2).remove(u'"').remove(u'\'');
    const QString cwd = args.value("cwd"_L1).toString().trimmed();
    const bool isWhole = cwd.isEmpty() || folder.startsWith(u'/') || folder.startsWith(u'~');
    args.insert("cwd"_L1, isWhole ? folder : cwd + u'/' + folder);
    args.insert("command"_L1, isGit ? "git "_L1 + rest : rest);
}

/// The gate and the tool get one and the same place, with the brain's own "cwd" in it.
static QJsonObject located(const QString &tool, QJsonObject args, const QString &workspace)
{
    if (args.contains("append"_L1)) { // "yes" and 1 are no false, by which the file would be replaced
        const QString given = args.value("append"_L1).toVariant().toString().toLower();
        args.insert("append"_L1, !Text::isAmong(given, {u"", u"false", u"0", u"no"}));
    }
    if (tool == "bash"_L1)
        moveFolderOut(args);
    const QString folder = HostWorkspaceTools::workspaceFolder(workspace);
    const auto given = [&args](QLatin1StringView name) { return args.value(name).toString().trimmed(); };
    const QString path = given("path"_L1), cwd = given("cwd"_L1), name = given("name"_L1);
    if (Text::isAmong(tool, {u"open_path", u"reveal_in_finder"})) {
        for (const QLatin1StringView argument : {"target"_L1, "url"_L1, "path"_L1}) {
            const QString thing = given(argument);
            const auto address = MacAppLauncher::normalizeURLString(thing);
            const QString file = thing.contains("://"_L1) ? QString() : NamedPath::find(thing, folder);
            // "Shop" may be a folder or a program, and "shop.example/a" a file or a page.
            if (!thing.isEmpty() && (FileStamp::of(file) || (!address && thing.contains(u'/'))))
                args.insert(argument, file);
            else if (address)
                args.insert(argument, *address);
        }
    } else if (tool == "create_folder"_L1 && !name.isEmpty()) {
        args.insert("name"_L1, newFolder(name, given("parent"_L1), folder));
        args.remove("parent"_L1);
    } else if (tool == "read_desktop"_L1 && !path.isEmpty()) {
        args.insert("path"_L1, path == "~"_L1 ? UserFolders::shared().desktop : NamedPath::find(path, folder));
    } else if (BrainTools::atPath(tool) != BrainTool::AtPath::Nothing) {
        const bool isFileHere = Text::isAmong(tool, {u"read_file", u"write_file"}) && !path.contains(u'/');
        if (!cwd.isEmpty() || (isFileHere && !path.isEmpty()))
            args.insert("path"_L1, NamedPath::within(cwd.isEmpty() ? folder : NamedPath::find(cwd, folder), path));
        else if (!path.isEmpty())
            args.insert("path"_L1, NamedPath::find(path, folder));
        args.remove("cwd"_L1);
    } else if (tool == "bash"_L1 && cwd.isEmpty()) { // not everybody has a Desktop
        args.insert("cwd"_L1, FileStamp::of(folder) ? folder : Platform::current().folders.home);
    } else if (!cwd.isEmpty() && tool == "bash"_L1) {
        args.insert("cwd"_L1, NamedPath::find(cwd, folder));
    } else if (!cwd.isEmpty() && Text::isAmong(tool, {u"open_agent", u"open_grok", u"open_terminal"})) {
        args.insert("cwd"_L1, projectNamed(cwd, folder));
    }
    return args;
}

/// For a brain that means the user's own list, and has named it as if it lay in the project at work.
static QString noteOnPlace(const QJsonObject &args, const QString &workspace)
{
    const QString path = args.value("path"_L1).toString(args.value("target"_L1).toString());
    const bool isWhole = path.isEmpty() || path.contains("://"_L1) || !args.value("cwd"_L1).toString().isEmpty();
    const auto other =
        isWhole ? std::nullopt : NamedPath::elsewhere(path, HostWorkspaceTools::workspaceFolder(workspace));
    return other
        ? u"\nElsewhere, there is %1: if that is meant, give its whole path."_s.arg(OutsideText::oneLine(*other))
        : QString();
}

static QString failure(const QString &tool, const QString &reason)
{
    return MacActionResult::failed(tool, reason).toolLine();
}

static Decision decide(const ToolApprovalGate::Call &call)
{
    const Decision decision = ToolApprovalGate::shared().evaluate(call); // in any case: it remembers what is written
    // A brain can forge the mark of a call that was recovered from the text of a reply, so it counts only on this
    // computer: a remote turn must not bring a card to the screen.
    if (decision.kind != Decision::Deny && ProviderCLIToolOutput::isRecovered(call.tool, call.args)
        && ChatTurnOrigins::isLocal(call.origin))
        return {Decision::NeedsApproval,
                u"Recovered from the reply — approve this %1 call on this computer"_s.arg(call.tool.toLower())};
    return decision;
}

static QStringList missingArguments(const ToolApprovalGate::Call &call)
{
    const BrainTool *tool = BrainTools::find(call.tool);
    const ToolArguments args{call.args};
    QStringList missing;
    for (const BrainTool::Parameter &parameter : tool ? tool->parameters : QList<BrainTool::Parameter>()) {
        if (parameter.need == BrainTool::Parameter::Optional)
            continue;
        const QString key = parameter.name.toString();
        const bool hasOtherName = key == "target"_L1 && (args.trimmedText(u"url") || args.trimmedText(u"path"));
        const bool mayBeEmpty = Text::isAmong(key, {u"content", u"value", u"message"});
        const bool isGiven =
            mayBeEmpty ? args.textOrNumber(key).has_value() : args.trimmedText(key) || args.intArg(key) || hasOtherName;
        if (!isGiven)
            missing << key;
    }
    return missing;
}

/// Refuses a call with the mark of a hidden key, which a note or an order would have in the key's place. Only
/// `write_file` can put the key back.
static std::optional<QString> refusalOfMark(const ToolApprovalGate::Call &call)
{
    const BrainTool *tool = BrainTools::find(call.tool);
    const QString args = QString::fromUtf8(Json::text(call.args));
    const QString mark = args.contains(SecretText::blank) ? SecretText::blank.toString() : SecretText::firstMark(args);
    const bool isOwnWord = call.userText.value_or(QString()).contains(mark);
    const bool onlyReads = tool && tool->onlyReads && call.target.effect != CallTarget::Anything;
    if (mark.isEmpty() || isOwnWord || !tool || onlyReads || tool->atPath == BrainTool::AtPath::Writes)
        return std::nullopt;
    return failure(call.tool,
                   u"nothing was done. “%1” stands for a key that you weren't shown. Say where "
                   "it is found instead"_s.arg(mark));
}

namespace {

/// Whether a call may run.
struct Verdict
{
    std::optional<ToolTable::Result> refusal = {};
    std::optional<PendingInvocation> agreedTo = {}; ///< by the user, now or with the fields before it
};

} // namespace

static Verdict judge(const ToolApprovalGate::Call &call)
{
    if (const auto refusal = refusalOfMark(call))
        return {ToolTable::Result{*refusal}};
    Decision decision = decide(call);
    std::optional<PendingInvocation> held;
    if (decision.kind == Decision::Allow && !call.approved && !call.waiting.isEmpty()) {
        const PendingInvocation repeated = ToolApprovalGate::invocationOf(call, {});
        if (std::ranges::any_of(call.waiting, std::bind_front(&PendingInvocation::repeats, &repeated)))
            decision = {Decision::NeedsApproval, u"its card waits"_s};
    }
    if (decision.kind == Decision::NeedsApproval) {
        if (const QStringList missing = missingArguments(call); !missing.isEmpty())
            return {ToolTable::Result{failure(call.tool, missing.join(" and "_L1) + " required"_L1)}};
        held = ToolApprovalGate::invocationOf(call, decision.reason);
        // A yes to "Write this file?" replaces none that has come since.
        const bool isApproved =
            call.approved && call.approved->repeats(*held) && call.approved->target.question == held->target.question;
        // Not behind a waiting card: that may be about the fields before this one.
        if (isApproved || (!call.isAfterCard && held->isCoveredBy(call.filledIn)))
            return {.agreedTo = held};
        if (!held->fitsOnCard()) {
            decision = {Decision::Deny, u"The call is too long to be shown for approval, so send a shorter one"_s};
            held.reset();
        }
    }
    if (decision.kind == Decision::Allow)
        return {.agreedTo = call.approved};
    // What follows the dash of a denial is a path of the user's.
    log(held ? u"[ToolGate] NEED APPROVAL %1: %2"_s.arg(shownToolName(call.tool), decision.reason)
             : u"[ToolGate] DENY %1: %2"_s.arg(shownToolName(call.tool), decision.reason.section(u" — "_s, 0, 0)));
    return {ToolTable::Result{.text = ToolApprovalGate::blockedMessage(call.tool, decision), .held = held}};
}

namespace {

/// Held by the tool that clicks or types in other programs: two at once would write into each other's text.
struct Hands
{
    std::weak_ptr<bool> use;
};

} // namespace

/// They are in use until the result is gone. None if that was stopped.
static QCoro::Task<std::shared_ptr<bool>> takeHands(std::stop_token stop)
{
    std::weak_ptr<bool> &use = Platform::current().shared<Hands>().use;
    while (!stop.stop_requested() && !use.expired())
        co_await Platform::current().clock->sleep(50ms, stop);
    if (stop.stop_requested())
        co_return {};
    const auto taken = std::make_shared<bool>();
    use = taken;
    co_return taken;
}

QCoro::Task<ToolTable::Result> RivuderoToolLoop::execute(ToolApprovalGate::Call call, Host host, std::stop_token stop,
                                                         std::function<void()> onAllowed)
{
    if (const BrainTool *tool = BrainTools::find(call.tool)) {
        call.tool = tool->name.toString(); // from here on it has one name
        const bool isPress = tool->inWindow == BrainTool::InWindow::Presses;
        const bool isFill = tool->inWindow == BrainTool::InWindow::Fills;
        if ((call.isAfterFailure && isPress) || (call.isAfterFailedPress && isFill))
            co_return ToolTable::resultOf(*tool, MacActionResult::failed(call.tool, afterFailure.toString()));
    }
    call.workspace = host.sessionWorkspace();
    const auto place = [tool = call.tool, args = call.args, workspace = call.workspace] {
        return std::pair(located(tool, args, workspace), noteOnPlace(args, workspace));
    };
    const auto placed = co_await Background::ResultOf(place);
    call.args = placed.first;
    if (stop.stop_requested())
        co_return {};
    if (!RemoteChannelPolicy::allows(call.tool, call.origin)) {
        log(u"[ToolGate] remote read-only deny %1"_s.arg(shownToolName(call.tool)));
        co_return ToolTable::Result{failure(call.tool, u"remote channels are read-only."_s)};
    }
    if (host.waitingCalls)
        call.waiting = host.waitingCalls();
    ToolApprovalGate::shared(); // here, so that it belongs to the main thread
    const bool needsHands = BrainTools::inWindow(call.tool) != BrainTool::InWindow::Nothing;
    const auto hands = needsHands ? co_await takeHands(stop) : nullptr; // before the look at what it will change
    if (stop.stop_requested())
        co_return {};
    ToolTable::Use use{call.tool, {call.args}, std::move(host), call.workspace, stop, call.origin, call.approved};
    const auto target = co_await ToolTable::aim(use);
    if (stop.stop_requested())
        co_return {};
    if (!target) {
        ToolTable::Result result = target.error();
        result.lacksTarget = true;
        co_return result;
    }
    use.target = call.target = *target;
    const Verdict verdict =
        co_await Background::ResultOf([call, stop] { return stop.stop_requested() ? Verdict() : judge(call); });
    if (stop.stop_requested())
        co_return {};
    if (verdict.refusal)
        co_return *verdict.refusal;
    if (onAllowed)
        onAllowed();
    ToolTable::Result result = co_await ToolTable::run(use);
    result.text += placed.second;
    if (verdict.agreedTo && verdict.agreedTo->isField() && !result.change.isEmpty())
        result.filledIn = verdict.agreedTo;
    co_return result;
}

QString RivuderoToolLoop::shownToolName(const QString &tool)
{
    return Text::clipped(tool, 64).simplified();
}
