/*
 * Decides which mail rules may be saved and whether one fires for a given mail. The sender field
 * of a rule is split into exact addresses and loose names, as the two are matched differently and
 * names are allowed for summaries only. To fire, a rule must pass the same test as for saving,
 * then its sender, subject and recipient filters, and last its schedule. Nothing is stored here:
 * the time of the last run comes with the rule, and the present time from the caller.
 */
#include "Automations/EmailAutomationMatcher.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Mail.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

std::optional<QString> EmailAutomationMatcher::exactEmail(const QString &text)
{
    const QString address = text.trimmed().toLower();
    const QStringList halves = address.split(u'@');
    if (Text::containsAny(address, {u" ", u"<", u">"}) || halves.size() != 2 || halves[0].isEmpty()
        || !halves[1].contains(u'.'))
        return std::nullopt;
    return address;
}

EmailSenderFilter EmailAutomationMatcher::parseSenderFilter(const QString &field)
{
    static const Expression separator(uR"([,;]|(?<!\r)\n)");
    EmailSenderFilter filter;
    for (const QString &piece : field.split(separator)) {
        if (const auto address = exactEmail(piece))
            filter.addresses << *address;
        else if (!piece.trimmed().isEmpty())
            filter.names << piece.trimmed();
    }
    filter.addresses.removeDuplicates();
    return filter;
}

QString EmailAutomationMatcher::normalizedSenderFilter(const QString &field)
{
    const EmailSenderFilter filter = parseSenderFilter(field);
    // Only a field made up of addresses alone is rewritten. With a name in it, it stays as typed.
    return filter.names.isEmpty() && !filter.addresses.isEmpty() ? filter.addresses.join(u',') : field;
}

QStringList EmailAutomationMatcher::angleBracketInners(const QString &text)
{
    static const Expression bracketed(uR"(<([^>]*)>)");
    QStringList inners;
    for (const QRegularExpressionMatch &match : bracketed->globalMatch(text))
        inners << match.captured(1).trimmed();
    inners.removeAll(QString());
    return inners;
}

std::optional<QString> EmailAutomationMatcher::parsedSenderAddress(const QString &sender)
{
    const QStringList inners = angleBracketInners(sender);
    if (inners.size() > 1 || (inners.isEmpty() && sender.contains(u',')))
        return std::nullopt;
    return exactEmail(inners.value(0, sender));
}

std::optional<QString> EmailAutomationMatcher::rejectionForSave(const EmailAutomationRule &rule)
{
    const EmailSenderFilter filter = parseSenderFilter(rule.senderContains);
    // Asked first, because a hand-off needs a sender's address even if the rule has a subject
    // filter. Other actions can do with a subject or recipient filter alone.
    if (rule.action == EmailAutomationActionKind::HandoffAgent
        && (filter.addresses.isEmpty() || !filter.names.isEmpty()))
        return u"Handoff rules need an exact sender address"_s;
    if (!rule.hasFilter())
        return u"Add a sender or subject filter first"_s;
    // Any sender can use the name "Ann". That does no harm where mail is only summed up.
    if (!filter.names.isEmpty() && rule.action != EmailAutomationActionKind::Summarize)
        return u"Sender must be an exact email address"_s;
    return std::nullopt;
}

static bool isDue(const EmailAutomationRule &rule, const QDateTime &now)
{
    const auto hasRested = [&](std::chrono::seconds time) {
        // A rule that has never run counts as rested. The times are shorter than a day or a week
        // so that mail may come somewhat earlier than last time: after a run at 10:00, a daily
        // rule is due from 06:00 the next day.
        const qint64 rest = rule.lastRunAt ? rule.lastRunAt->secsTo(now) : time.count();
        return rest >= time.count() || rest < 0; // the clock was ahead
    };
    switch (rule.schedule) {
    case EmailAutomationSchedule::OnEmail: break;
    case EmailAutomationSchedule::Daily: return hasRested(20h);
    case EmailAutomationSchedule::Weekdays: return now.toLocalTime().date().dayOfWeek() <= Qt::Friday && hasRested(20h);
    case EmailAutomationSchedule::Weekly: return hasRested(std::chrono::days(6));
    }
    return true;
}

bool EmailAutomationMatcher::fires(const EmailAutomationRule &rule, const EmailMessageSnapshot &message,
                                   const QDateTime &now)
{
    const auto [addresses, names] = parseSenderFilter(rule.senderContains);
    const auto isInSender = [sender = message.sender.toLower()](const QString &name) {
        return name.startsWith(u'@') ? sender.contains(name.toLower()) // "@firm.test" takes all who write from there
                                     : Text::containsWord(sender, name.toLower());
    };
    // A sender that can't be read becomes an empty string, which matches no address, as
    // parseSenderFilter lists only whole ones.
    const bool isFromOneOfThem = addresses.contains(parsedSenderAddress(message.sender).value_or(QString()))
        || std::ranges::any_of(names, isInSender);
    // One address or name that fits is enough, and with neither in the rule any sender will do. An
    // empty subject or recipient filter lets all mail through, as every text contains the empty
    // one.
    return !rejectionForSave(rule) && (isFromOneOfThem || (addresses.isEmpty() && names.isEmpty()))
        && message.subject.contains(rule.subjectContains.trimmed(), Qt::CaseInsensitive)
        && message.recipient.contains(rule.recipientContains.trimmed(), Qt::CaseInsensitive) && isDue(rule, now);
}
