#include "Agent/Tools/ToolTable.h"
#include "Automations/EmailAutomationMatcher.h"
#include "Automations/EmailAutomationService.h"
#include "Desktop/Organizer/MailActions.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Platform.h"
#include "Settings/ChannelSettings.h"
#include "Windows/MacAppLauncher.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace ToolTable;
using BrillhavenSettings::emailAutomationsEnabled;

static QString ruleLine(const EmailAutomationRule &rule)
{
    const auto orAll = [](const QString &filter) { return filter.isEmpty() ? u"*"_s : filter; };
    return u"• [%1] %2 · %3 · sender=%4 subject=%5 runs=%6"_s.arg(
        rule.enabled ? u"on"_s : u"off"_s, rule.name, Cases::rawValue(rule.action), orAll(rule.senderContains),
        orAll(rule.subjectContains), QString::number(rule.runCount));
}

static Action compose(const Use &use)
{
    return MacProductivityService::mailCompose(use.args.text(u"to"), use.args.text(u"subject"), use.args.text(u"body"));
}

static Action list(const Use &use)
{
    return MacProductivityService::mailList(
        {.limit = use.args.intArg(u"limit").value_or(8), .unreadOnly = use.args.isTrue(u"unread_only")},
        use.args.isTrue(u"with_text") ? MacProductivityService::MailText::Yes : MacProductivityService::MailText::No);
}

/// Started anew, a running mail program shows its main window, even where a draft lies above it.
static Action openMail()
{
    const bool isShown = co_await Background::ResultOf([] {
        Applications &applications = *Platform::current().applications;
        const QList<RunningApplication> open = applications.withWindows();
        const auto mail = std::ranges::find(open, u"com.apple.mail"_s, &RunningApplication::bundleIdentifier);
        return mail != open.end() && applications.launch(QFileInfo(mail->bundlePath).completeBaseName());
    });
    if (isShown)
        co_return {.action = u"mail_open"_s, .detail = u"Opened the mail program."_s};
    co_return co_await MacAppLauncher::openApp(u"Mail"_s);
}

static Action listRules()
{
    const auto [rules, runs] = co_await Background::ResultOf(
        [store = EmailAutomationStore()] { return std::pair(store.loadRules(), store.loadRuns()); });
    if (const QString loss = EmailAutomationStore().loss(); rules.isEmpty() && !loss.isEmpty())
        co_return MacActionResult::failed(u"email_automation_list"_s, loss);
    if (rules.isEmpty())
        co_return {.action = u"email_automation_list"_s,
                   .detail = u"no rules yet. Use email_automation_upsert to add one."_s};
    QStringList lines{u"%1 rule(s):"_s.arg(rules.size())};
    for (const EmailAutomationRule &rule : rules.mid(0, 12))
        lines << ruleLine(rule);
    if (!runs.isEmpty())
        lines << u"Recent:"_s;
    for (const EmailAutomationRun &run : runs.mid(0, 6))
        lines << run.islandLine();
    co_return {.action = u"email_automation_list"_s, .detail = lines.join(u'\n')};
}

static Action saveRule(ToolArguments args)
{
    const auto failed = [](const QString &reason) {
        return MacActionResult::failed(u"email_automation_upsert"_s, reason);
    };
    const QString name = args.text(u"name").trimmed();
    if (name.isEmpty())
        co_return failed(u"name required"_s);

    const bool areOn = emailAutomationsEnabled();
    const QPointer service = &EmailAutomationService::shared();
    const auto stored = co_await Background::ResultOf([store = EmailAutomationStore()] { return store.loadRules(); });
    const auto former = std::ranges::find_if(
        stored, [&name](const EmailAutomationRule &each) { return each.name.compare(name, Qt::CaseInsensitive) == 0; });
    EmailAutomationRule rule = former != stored.end()
        ? *former
        : EmailAutomationRule{.id = EmailAutomationRule::newId(), .createdAt = Platform::current().clock->now()};
    rule.name = name;
    rule.enabled = args.boolArg(u"enabled").value_or(rule.enabled);
    rule.senderContains = EmailAutomationMatcher::normalizedSenderFilter(
        args.optionalText(u"sender_contains").value_or(rule.senderContains));
    rule.subjectContains = args.optionalText(u"subject_contains").value_or(rule.subjectContains);
    rule.action = Cases::fromRawValue<EmailAutomationActionKind>(args.text(u"action").toLower().replace(u' ', u'_'))
                      .value_or(rule.action);
    rule.instructions = args.optionalText(u"instructions").value_or(rule.instructions);
    rule.notifySpoken = args.boolArg(u"notify_spoken").value_or(rule.notifySpoken);
    if (const auto reason = EmailAutomationMatcher::rejectionForSave(rule))
        co_return failed(*reason);
    if (!service || !co_await service->upsert(rule))
        co_return failed(u"Couldn't save the email rule"_s);
    const QString state = areOn
        ? u" · %1 · %2"_s.arg(Cases::rawValue(rule.action),
                              rule.enabled ? u"automations already on"_s : u"this rule is off"_s)
        : u" saved. Email automations stay off until you enable them in Settings."_s;
    co_return {.action = u"email_automation_upsert"_s, .detail = rule.name + state};
}

static Action scan()
{
    if (!emailAutomationsEnabled()) {
        co_return MacActionResult::failed(
            u"email_automation_scan"_s,
            u"email automations are off. Turn them on in Settings. The assistant cannot enable them."_s);
    }
    const QString note = co_await EmailAutomationService::shared().poll(u"manual"_s);
    co_return {.action = u"email_automation_scan"_s, .detail = note};
}

Rows ToolTable::mailRows()
{
    static constexpr Row rows[] = {
        {u"mail_compose", compose, Row::StayWithUser},
        {u"mail_list", list},
        {u"mail_open", [](const Use &) { return openMail(); }, Row::StayWithUser},
        {u"email_automation_list", [](const Use &) { return listRules(); }},
        {u"email_automation_upsert", [](const Use &use) { return saveRule(use.args); }},
        {u"email_automation_scan", [](const Use &) { return scan(); }},
    };
    return rows;
}
