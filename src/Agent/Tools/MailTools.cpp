#include "Agent/Tools/ToolTable.h"
#include "Automations/EmailAutomationMatcher.h"
#include "Automations/EmailAutomationService.h"
#include "Desktop/Organizer/MailActions.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Settings/ChannelSettings.h"
#include "Windows/MacAppLauncher.h"

using namespace Qt::StringLiterals;
using namespace ToolTable;
using BrillhavenSettings::emailAutomationsEnabled;

static bool emailFlag(const QJsonValue &value, bool byDefault)
{
    if (!value.isString())
        return value.toBool(byDefault);
    const QString text = value.toString().toLower();
    return byDefault ? text != "false"_L1 : text == "true"_L1;
}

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
    const auto action =
        Cases::fromRawValue<EmailAutomationActionKind>(args.text(u"action").toLower().replace(u' ', u'_'));
    EmailAutomationRule rule{.id = EmailAutomationRule::newId(),
                             .name = args.text(u"name").trimmed(),
                             .enabled = emailFlag(args.values["enabled"_L1], true),
                             .senderContains =
                                 EmailAutomationMatcher::normalizedSenderFilter(args.text(u"sender_contains")),
                             .subjectContains = args.text(u"subject_contains"),
                             .action = action.value_or(EmailAutomationActionKind::Summarize),
                             .instructions = args.text(u"instructions"),
                             .notifySpoken = emailFlag(args.values["notify_spoken"_L1], false),
                             .createdAt = Platform::current().clock->now()};
    if (rule.name.isEmpty())
        co_return failed(u"name required"_s);
    if (const auto reason = EmailAutomationMatcher::rejectionForSave(rule))
        co_return failed(*reason);

    const bool areOn = emailAutomationsEnabled();
    const QPointer service = &EmailAutomationService::shared();
    const auto stored = co_await Background::ResultOf([store = EmailAutomationStore()] { return store.loadRules(); });
    const auto former = std::ranges::find_if(stored, [&](const EmailAutomationRule &each) {
        return each.name.compare(rule.name, Qt::CaseInsensitive) == 0;
    });
    if (former != stored.end()) {
        rule.id = former->id;
        rule.createdAt = former->createdAt;
        rule.runCount = former->runCount;
        rule.lastRunAt = former->lastRunAt;
    }
    if (!service || !co_await service->upsert(rule))
        co_return failed(u"Couldn't save the email rule"_s);
    const QString state = areOn ? u" · %1 · automations already on"_s.arg(Cases::rawValue(rule.action))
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
        {u"mail_open", [](const Use &) { return MacAppLauncher::openApp(u"Mail"_s); }, Row::StayWithUser},
        {u"email_automation_list", [](const Use &) { return listRules(); }},
        {u"email_automation_upsert", [](const Use &use) { return saveRule(use.args); }},
        {u"email_automation_scan", [](const Use &) { return scan(); }},
    };
    return rows;
}
