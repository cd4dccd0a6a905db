#include "Agent/Tools/ToolExecution.h"

#include "Agent/Approval/ToolApprovalPolicy.h"
#include "Agent/Tools/ToolArguments.h"
#include "Browser/Harness/BrowserHarnessPolicy.h"
#include "Browser/Harness/BrowserHarnessService.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Channels/RemoteChannelPolicy.h"
#include "Desktop/Control/DesktopMacTools.h"
#include "Desktop/Organizer/MacProductivityServiceCalendar.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Safety/SecretText.h"
#include "Safety/SidecarPolicy.h"
#include "Sessions/AgentWorkspacePolicy.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Questions/SessionQuery.h"
#include "Sessions/Stores/SessionIslandStore.h"
#include "Tools/BrainTool.h"
#include "Voice/Recovery/ProviderCLIToolOutput.h"

using namespace Qt::StringLiterals;
using Decision = ToolApprovalGate::Decision;
using Caller = RivuderoToolLoop::Host::Caller;
using RivuderoToolLoop::shownToolName;

/// Of several folders with that name, one where an agent works.
static std::optional<QString> projectNamed(const QString &name)
{
    const QList<AgentSession> cards = SessionIslandStore::shared().cachedLookupScan(Force::No);
    const auto known = std::ranges::find_if(cards, [&name](const AgentSession &card) {
        return Paths::lastComponent(card.cwd) == name && FileStamp::of(card.cwd);
    });
    return known == cards.end() ? ProjectFolders::projectNamed(name, Platform::current().folders.home) : known->cwd;
}

/// Where a path lies: in that folder, or, as "lantern/notes.md", in the project "lantern". If that folder is only the
/// Desktop, "Pictures/plan.png" is in the home folder.
static QString placeNamed(const QString &path, const QString &folder)
{
    const QString &home = Platform::current().folders.home;
    const QString named = HostWorkspaceTools::expand(path);
    const QString first = named.section(u'/', 0, 0); // empty for a whole path
    if (first.isEmpty() || FileStamp::of(folder + u'/' + first))
        return HostWorkspaceTools::resolve(path, folder);
    const auto inHome = FileStamp::of(home + u'/' + first);
    if (folder == UserFolders::shared().desktop && inHome && inHome->isFolder)
        return Paths::standardized(home + u'/' + named, home);
    const auto project = projectNamed(first);
    return project ? Paths::standardized(*project + named.sliced(first.size()), home)
                   : HostWorkspaceTools::resolve(path, folder);
}

/// A brain knows projects by name, and guesses how that is written and where the folder lies.
static QString projectOf(const QString &cwd, const QString &folder)
{
    const QString &home = Platform::current().folders.home;
    const QString place = placeNamed(cwd, folder);
    if (const auto found = ProjectFolders::resolveExistingProjectPath(place, {}, home))
        return *found;
    QStringList projects = AgentWorkspacePolicy::foldersInUsualPlaces(home);
    for (const AgentSession &card : SessionIslandStore::shared().cachedLookupScan(Force::No))
        projects << card.cwd;
    const auto nameOf = [](const QString &path) {
        return SessionQuery::wordsOf(Paths::lastComponent(path)).join(QString());
    };
    const auto known = std::ranges::find_if(projects, [&, name = nameOf(place)](const QString &path) {
        return nameOf(path) == name && FileStamp::of(path);
    });
    return known == projects.end() ? place : *known;
}

/// "cd lantern && ls" and "git -C lantern log" name their "cwd" in the command, as brains write by habit.
static void moveFolderOut(QJsonObject &args)
{
    static const Expression inFolder(
        uR"(\A\s*(?:cd|(git)\s+-C)\s+("[^"$`\\]+"|'[^']+'|[^\s"'$`\\&;|<>*?(){}]+)(?(1)\s|\s*&&)\s*(?=\S))");
    const QString command = args.value("command"_L1).toString();
    const auto match = inFolder->match(command);
    if (!match.hasMatch())
        return;
    const QString folder = match.captured(2).remove(u'"').remove(u'\'');
    const QString cwd = args.value("cwd"_L1).toString().trimmed();
    const bool isWhole = cwd.isEmpty() || folder.startsWith(u'/') || folder.startsWith(u'~');
    args.insert("cwd"_L1, isWhole ? folder : cwd + u'/' + folder);
    args.insert("command"_L1, QString(match.captured(1) + u' ' + command.sliced(match.capturedEnd())).trimmed());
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
    const QString target = args.value("target"_L1).toString().trimmed();
    // Or "shop/README.md" would pass for a page, and "shop" for a program.
    if (tool == "open_path"_L1 && !target.isEmpty()) {
        if (const QString file = placeNamed(target, folder); FileStamp::of(file))
            args.insert("target"_L1, file);
    }
    const QString path = args.value("path"_L1).toString().trimmed();
    const QString cwd = args.value("cwd"_L1).toString().trimmed();
    const QString place = cwd.isEmpty() ? folder : placeNamed(cwd, folder);
    if (BrainTools::atPath(tool) != BrainTool::AtPath::Nothing) {
        args.remove("cwd"_L1);
        // "api/new.js" makes a folder there, whatever other project is called "api".
        const bool isWithin = !cwd.isEmpty() && path.section(u'/', 0, 0) != place.section(u'/', -1);
        if (!cwd.isEmpty() || !path.isEmpty())
            args.insert("path"_L1, isWithin ? HostWorkspaceTools::resolve(path, place) : placeNamed(path, place));
    } else if (!cwd.isEmpty() && Text::isAmong(tool, {u"bash", u"open_terminal"})) {
        args.insert("cwd"_L1, place);
    } else if (!cwd.isEmpty() && Text::isAmong(tool, {u"open_agent", u"open_grok"})) {
        args.insert("cwd"_L1, projectOf(cwd, folder));
    }
    return args;
}

static QString failure(const QString &tool, const QString &reason)
{
    return MacActionResult::failed(tool, reason).toolLine();
}

static Decision decide(const ToolApprovalGate::Call &call)
{
    const Decision decision = ToolApprovalGate::shared().evaluate(call); // in any case: it remembers what is written
    if (const auto refusal = HostWorkspaceTools::recoveredOverwriteRefusal(call.tool, call.args))
        return {Decision::Deny, *refusal};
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

/// What a call that the gate would ask about gets in place of a card, if a yes could not make it run.
static std::optional<QString> refusalOfVainCall(ToolApprovalGate::Call &call, Caller caller)
{
    using namespace ToolApprovalPolicy;
    const QString tool = call.tool.toLower();
    if (!isGated(tool) || hardDeny(tool, call.args))
        return std::nullopt;
    if (const QStringList missing = missingArguments(call); !missing.isEmpty())
        return failure(call.tool, missing.join(" and "_L1) + " required"_L1);
    const ToolArguments args{call.args};
    if (tool == "bash"_L1) {
        const QString command = args.text(u"command");
        const QString folder = placeOf(tool, call.args, call.workspace);
        if (!FileStamp::of(folder))
            return failure(u"bash"_s, "there is no folder "_L1 + folder);
        if (SidecarPolicy::needsShell(command)) {
            static const Expression quotedHome(uR"((?:^|[\s=])["']~/)");
            if (command.contains(quotedHome)) {
                return failure(u"bash"_s,
                               u"not run: in quotes, a shell doesn't take “~” for the home folder. Write \"$HOME/…\", "
                               "or \\~ for the sign itself."_s);
            }
            const auto secret = SidecarPolicy::secretNamedIn(command, folder);
            return secret ? std::optional(failure(u"bash"_s, *secret)) : std::nullopt;
        }
        if (const auto allowed = SidecarPolicy::parseHostArgv(command, folder); !allowed)
            return failure(u"bash"_s, SidecarPolicy::refuseHeavyBash(allowed.error()));
        call.isInspection = true;
    }
    if (tool == "browser_task"_L1 && !BrowserHarnessService::isUnlocked()) {
        return MacActionResult{.status = MacActionResult::Status::Blocked,
                               .action = tool,
                               .detail = BrowserHarnessPolicy::lockedDetail.toString(),
                               .recovery = BrowserHarnessPolicy::lockedRecovery.toString()}
            .toolLine();
    }
    if (tool == "run_agent_task"_L1 && caller != Caller::Realtime)
        return failure(u"run_agent_task"_s, SidecarPolicy::refuseDeepRun(args.text(u"task")));
    return std::nullopt;
}

/// Refuses a call with the mark of a hidden key, which a note or an order would have in the key's place. Only
/// `write_file` can put the key back.
static std::optional<QString> refusalOfMark(const ToolApprovalGate::Call &call)
{
    const BrainTool *tool = BrainTools::find(call.tool);
    const QString args = QString::fromUtf8(Json::text(call.args));
    const QString mark = args.contains(SecretText::blank) ? SecretText::blank.toString() : SecretText::firstMark(args);
    const bool isOwnWord = call.userText.value_or(QString()).contains(mark);
    const bool onlyReads =
        tool && tool->onlyReads && !ToolApprovalPolicy::runsTerminalCommand(call.tool.toLower(), call.args);
    if (mark.isEmpty() || isOwnWord || !tool || onlyReads || tool->name == u"write_file")
        return std::nullopt;
    return failure(call.tool,
                   u"nothing was done. “%1” stands for a key that you weren't shown. Say where "
                   "it is found instead"_s.arg(mark));
}

static std::optional<ToolTable::Result> refusalOf(ToolApprovalGate::Call call, Caller caller)
{
    if (!RemoteChannelPolicy::allows(call.tool, call.origin)) {
        log(u"[ToolGate] remote read-only deny %1"_s.arg(shownToolName(call.tool)));
        return ToolTable::Result{failure(call.tool, u"remote channels are read-only."_s)};
    }
    if (const auto refusal = refusalOfMark(call))
        return ToolTable::Result{*refusal};
    const auto refusal = refusalOfVainCall(call, caller);
    Decision decision = decide(call);
    std::optional<PendingInvocation> held;
    if (decision.kind == Decision::NeedsApproval) {
        if (refusal)
            return ToolTable::Result{*refusal};
        const BrainTool *tool = BrainTools::find(call.tool);
        const bool writes = tool && tool->name == u"write_file";
        if (const auto problem = writes ? HostWorkspaceTools::refusalOfWrite(call.args, call.workspace) : std::nullopt)
            return ToolTable::Result{problem->toolLine()};
        held = ToolApprovalGate::invocationOf(call, decision.reason);
        // A yes to "Write this file?" replaces none that has come since.
        if (call.approved && call.approved->repeats(*held) && call.approved->asked == held->asked)
            return std::nullopt;
        if (!held->fitsOnCard()) {
            decision = {Decision::Deny, u"The call is too long to be shown for approval, so send a shorter one"_s};
            held.reset();
        }
    }
    if (decision.kind == Decision::Allow)
        return std::nullopt;
    // What follows the dash of a denial is a path of the user's.
    log(held ? u"[ToolGate] NEED APPROVAL %1: %2"_s.arg(shownToolName(call.tool), decision.reason)
             : u"[ToolGate] DENY %1: %2"_s.arg(shownToolName(call.tool), decision.reason.section(u" — "_s, 0, 0)));
    return ToolTable::Result{.text = ToolApprovalGate::blockedMessage(call.tool, decision), .held = held};
}

static QCoro::Task<OrderResult> answeredWith(OrderResult result)
{
    co_return result;
}

QCoro::Task<ToolTable::Result> RivuderoToolLoop::execute(ToolApprovalGate::Call call, Host host, std::stop_token stop,
                                                         std::function<void()> onAllowed)
{
    if (const BrainTool *tool = BrainTools::find(call.tool)) // from here on it has one name
        call.tool = tool->name.toString();
    call.workspace = host.sessionWorkspace();
    const auto place = [tool = call.tool, args = call.args, workspace = call.workspace] {
        return located(tool, args, workspace);
    };
    call.args = co_await Background::ResultOf(place);
    if (stop.stop_requested())
        co_return {};
    std::optional<DesktopAXService::Match> control;
    ToolApprovalGate &gate = ToolApprovalGate::shared(); // here, so that it belongs to the main thread
    if (call.tool == "continue_session"_L1 && host.prepareOrder && gate.asksBefore(call)) {
        call.order = call.approved ? call.approved->order : nullptr;
        if (!call.order) {
            const ToolArguments args{call.args};
            const QString mode = args.text(u"mode") + (args.isTrue(u"force") ? u" force"_s : QString());
            const auto order = co_await host.prepareOrder(args.text(u"query"), args.text(u"message"), mode);
            if (stop.stop_requested())
                co_return {};
            if (!order) { // nobody would get it, even after a yes
                host.continueSession = [problem = order.error()](auto...) { return answeredWith(problem); };
                co_return co_await ToolTable::run({call.tool, {call.args}, host, call.workspace, stop, call.origin});
            }
            call.order = std::make_shared<const PreparedOrder>(*order);
        }
        call.addressee = call.order->addressee;
        host.continueSession = [send = host.sendOrder, order = call.order](auto...) { return send(*order); };
    } else if (Text::isAmong(call.tool, {u"mac_click_label", u"mac_set_field"}) && gate.asksBefore(call)) {
        const ToolArguments args{call.args};
        const QString app = args.text(u"app");
        const DesktopMacTools::Click click{args.text(u"label"), app, args.text(u"role"), args.isTrue(u"exact")};
        const QStringList asked = call.approved ? QStringList{call.approved->identity} : QStringList();
        auto aiming = call.tool == "mac_set_field"_L1 ? DesktopMacTools::aimToFill(args.text(u"field"), app, asked)
                                                      : DesktopMacTools::aimToClick(click, asked);
        const DesktopMacTools::Aim aim = co_await aiming;
        if (!aim) // there is no one control that a yes could be for
            co_return ToolTable::resultOf(*BrainTools::find(call.tool), aim.error());
        call.addressee = aim->window.name;
        call.addresseeIdentity = aim->window.identity;
        call.onlyShows = call.tool == "mac_click_label"_L1 && aim->onlyShows && !call.isAfterCard;
        control = aim->control;
    } else if (call.tool == "calendar_change"_L1 && gate.asksBefore(call)) {
        KeyFocus::shared().beforeOpening(KeyFocus::Opening::ByItself); // the calendar, if only the user can do it there
        const auto question = co_await MacProductivityService::calendarChangeQuestion(call.args);
        if (!question)
            co_return ToolTable::resultOf(*BrainTools::find(call.tool), question.error());
        call.addressee = *question;
    }
    const auto refusal = co_await Background::ResultOf(
        [call, caller = host.caller, stop] { return stop.stop_requested() ? std::nullopt : refusalOf(call, caller); });
    if (stop.stop_requested())
        co_return {};
    if (refusal)
        co_return *refusal;
    if (onAllowed)
        onAllowed();
    co_return co_await ToolTable::run(
        {call.tool, {call.args}, std::move(host), call.workspace, stop, call.origin, control});
}

QString RivuderoToolLoop::shownToolName(const QString &tool)
{
    return Text::clipped(tool, 64).simplified();
}
