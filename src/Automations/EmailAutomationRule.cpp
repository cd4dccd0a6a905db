/*
 * Turns mail rules and the records of their runs into JSON and back. Reading is all or nothing:
 * the fields are read into a fresh object, which is handed out only if each of them, the enum
 * names included, could be read. Writing uses the same keys, so a new field has to be added to
 * both fromJson and toJson of its type. Enums are stored by the raw names that the header gives
 * them.
 */
#include "Automations/EmailAutomationRule.h"

#include "Platform/Json.h"
#include "Platform/Text.h"

#include <QUuid>

using namespace Qt::StringLiterals;

template<typename Enum>
static bool readCase(const QJsonObject &object, QLatin1StringView name, Enum &into)
{
    // A missing or unknown name leaves the target as it was and reports false, which makes
    // fromJson refuse the whole object instead of going on with a default action or schedule.
    const auto value = Cases::fromRawValue<Enum>(object[name].toString());
    into = value.value_or(into);
    return value.has_value();
}

QString EmailAutomationRule::newId()
{
    // A random UUID in capitals, with hyphens but without the braces that QUuid adds by default.
    return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper();
}

bool EmailAutomationRule::hasFilter() const
{
    // The three filters are joined before trimming, so a rule whose filters hold nothing but
    // spaces counts as having none. The matcher refuses such a rule, as it would fire for all
    // mail.
    return !QString(senderContains + subjectContains + recipientContains).trimmed().isEmpty();
}

std::optional<EmailAutomationRule> EmailAutomationRule::fromJson(const QJsonObject &object)
{
    EmailAutomationRule rule;
    const bool isWhole =
        Json::read(object, "id"_L1, rule.id, "name"_L1, rule.name, "enabled"_L1, rule.enabled, "senderContains"_L1,
                   rule.senderContains, "subjectContains"_L1, rule.subjectContains, "recipientContains"_L1,
                   rule.recipientContains, "instructions"_L1, rule.instructions, "notifyIsland"_L1, rule.notifyIsland,
                   "notifySpoken"_L1, rule.notifySpoken, "createdAt"_L1, rule.createdAt, "lastRunAt"_L1, rule.lastRunAt,
                   "runCount"_L1, rule.runCount)
        && readCase(object, "action"_L1, rule.action) && readCase(object, "schedule"_L1, rule.schedule);
    // The partly filled rule is dropped if anything failed, so no caller sees one with some fields
    // read and others at their defaults.
    return isWhole ? std::optional(rule) : std::nullopt;
}

QJsonObject EmailAutomationRule::toJson() const
{
    return {{"id"_L1, id},
            {"name"_L1, name},
            {"enabled"_L1, enabled},
            {"senderContains"_L1, senderContains},
            {"subjectContains"_L1, subjectContains},
            {"recipientContains"_L1, recipientContains},
            {"action"_L1, Cases::rawValue(action)},
            {"instructions"_L1, instructions},
            {"schedule"_L1, Cases::rawValue(schedule)},
            {"notifyIsland"_L1, notifyIsland},
            {"notifySpoken"_L1, notifySpoken},
            {"createdAt"_L1, Json::from(createdAt)},
            {"lastRunAt"_L1, Json::from(lastRunAt)},
            {"runCount"_L1, runCount}};
}

QString EmailAutomationRun::islandLine() const
{
    // Gives a line such as "✓ Invoices: Ann asks for payment", with the mark from the status
    // labels and the summary cut to 120 characters. All three values go in at once, so a "%2" in a
    // rule's name is not taken for a place to fill.
    return u"%1 %2: %3"_s.arg(Cases::label(status), ruleName, Text::first(summary, 120));
}

std::optional<EmailAutomationRun> EmailAutomationRun::fromJson(const QJsonObject &object)
{
    EmailAutomationRun run;
    const bool isWhole = Json::read(object, "id"_L1, run.id, "ruleId"_L1, run.ruleId, "ruleName"_L1, run.ruleName,
                                    "messageId"_L1, run.messageId, "subject"_L1, run.subject, "sender"_L1, run.sender,
                                    "summary"_L1, run.summary, "draftOpened"_L1, run.draftOpened, "at"_L1, run.at)
        && readCase(object, "action"_L1, run.action) && readCase(object, "status"_L1, run.status);
    return isWhole ? std::optional(run) : std::nullopt;
}

QJsonObject EmailAutomationRun::toJson() const
{
    // The rule's name and the mail's subject and sender are stored along with the ids, so a run
    // can be shown without looking up either.
    return {{"id"_L1, id},
            {"ruleId"_L1, ruleId},
            {"ruleName"_L1, ruleName},
            {"messageId"_L1, messageId},
            {"subject"_L1, subject},
            {"sender"_L1, sender},
            {"action"_L1, Cases::rawValue(action)},
            {"status"_L1, Cases::rawValue(status)},
            {"summary"_L1, summary},
            {"draftOpened"_L1, draftOpened},
            {"at"_L1, Json::from(at)}};
}
