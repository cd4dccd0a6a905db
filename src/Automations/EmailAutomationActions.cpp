/*
 * Carries out the action of a rule on one mail and reports it as a run. The execute function packs
 * the mail, the trimmed instructions and the stop token into a Job, which the helpers pass on to
 * quickChat. An empty reply from there stands for a stop, a failure or a blank answer alike, and
 * each caller then falls back on text of its own. Only the draft reply touches the desktop; the
 * other actions just fill in the summary.
 */
#include "Automations/EmailAutomationActions.h"

#include "Desktop/Organizer/MailActions.h"
#include "Platform/Expression.h"
#include "Platform/KeyFocus.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Voice/Brains/ChatCompletionsClient.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Job
{
    QString context;
    QString instructions; ///< trimmed
    std::stop_token stop;

    // Gives nothing at all without instructions, so that no prompt ends in a lead such as "Job
    // focus: " with nothing after it.
    QString instructionsAfter(const QString &lead) const
    {
        return instructions.isEmpty() ? QString() : lead + instructions;
    }
};

/// Empty if the brain does not answer.
QCoro::Task<QString> quickChat(QString system, Job job)
{
    // The parameters are taken by value because a coroutine keeps its own copies of those, while a
    // reference could outlive what it points to across a co_await.
    if (job.stop.stop_requested())
        co_return {};
    // The mail goes in as a fenced message of its own, apart from the system prompt, since its
    // text comes from outside. Only the rule's instructions join the prompt. The mail is clipped
    // to bound the size of the request.
    const ChatCompletionsClient::Request request{
        .messages = {{BrainMessage::Role::System, system},
                     {.text = UntrustedContent::fence(u"email"_s, Text::clipped(job.context, 6000))}},
        .temperature = 0.5,
        .maxTokens = 400,
        .timeout = 60s};
    const auto reply = co_await ChatCompletionsClient::chatBody(request, job.stop);
    if (!reply)
        log("[EmailAutomation] LLM: "_L1 + reply.error().sentence);
    co_return reply ? reply->content.trimmed() : QString();
}

QString firstLinesOf(const QString &context)
{
    static const Expression lineBreak(uR"(\R)");
    QStringList lines;
    // Drops the header lines that execute puts before the body, and blank lines. Of the rest, the
    // first three are joined with spaces and cut to 280 characters; if nothing is left, a fixed
    // sentence is used.
    for (const QString &line : context.split(lineBreak)) {
        if (const QString text = line.trimmed();
            !text.isEmpty() && !Text::startsWithAny(text, {u"From:", u"Subject:", u"To:", u"Unread:"}))
            lines << text;
    }
    return lines.isEmpty() ? u"New matching email."_s : Text::first(lines.mid(0, 3).join(u' '), 280);
}

QCoro::Task<QString> summarizeEmail(Job job)
{
    const QString system = u"You summarize inbound email for a busy engineer. Reply with 2–4 short sentences max. No "
                           "markdown headings. Lead with who/what/urgency. "_s
        + job.instructionsAfter(u"Job focus: "_s);
    const QString reply = co_await quickChat(system, job);
    co_return reply.isEmpty() ? firstLinesOf(job.context) : reply;
}

QCoro::Task<QString> extractDetails(Job job)
{
    const QString system =
        u"Extract key facts from this email as compact bullets (max 6 lines). Prefer: dates, amounts, "
        "invoice/order ids, deadlines, action items, contacts. "_s
        + job.instructionsAfter(u"Focus: "_s);
    const QString reply = co_await quickChat(system, job);
    if (!reply.isEmpty())
        co_return reply;
    // The fallback asks the brain once more, now for a summary, and ends with the first lines of
    // the mail if that fails too. With no answer, this can take two timeouts.
    co_return co_await summarizeEmail(job);
}

QCoro::Task<QString> composeDraftBody(Job job)
{
    const QString system = u"Draft a concise professional email reply (plain text). Do not invent commitments. Leave "
                           "placeholders like [NAME] if unknown. "_s
        + (job.instructions.isEmpty() ? u"Acknowledge and propose a clear next step."_s
                                      : job.instructionsAfter(u"Follow these instructions: "_s));
    const QString reply = co_await quickChat(system, job);
    if (!reply.isEmpty())
        co_return reply + u'\n';
    co_return u"Hi,\n\nThanks for your note — I received it and will follow up shortly.\n\nBest regards"_s;
}

QCoro::Task<EmailAutomationRun> draftReply(EmailAutomationRun run, QString replyTo, Job job)
{
    const QString body = co_await composeDraftBody(job);
    KeyFocus &focus = KeyFocus::shared();
    // The brain may have taken a while and the user may be typing by now, so a pause is awaited
    // before a window opens. The stop is looked at again after both waits; if it has come, the run
    // goes back without a draft or a summary.
    co_await focus.pauseInTyping(job.stop);
    if (job.stop.stop_requested())
        co_return run;
    focus.beforeOpening(KeyFocus::Opening::ByItself);
    // A reply-to address goes before the sender's own. If neither yields one, the address stays
    // empty and the summary names the sender as it was written.
    const QString address = replyTo.isEmpty() ? EmailAutomationActions::extractEmailAddress(run.sender) : replyTo;
    // A subject that is a reply already, also as "RE:" or "re:", does not get a second prefix.
    const QString subject =
        run.subject.startsWith("Re:"_L1, Qt::CaseInsensitive) ? run.subject : u"Re: "_s.append(run.subject);
    const MacActionResult draft = co_await MacProductivityService::mailCompose(address, subject, body);
    run.draftOpened = draft.status == MacActionResult::Status::Ok;
    if (run.draftOpened) {
        run.summary = "Draft opened for "_L1 + (address.isEmpty() ? run.sender : address);
    } else {
        const bool isAskedFor = draft.status == MacActionResult::Status::Partial;
        run.summary =
            (isAskedFor ? u"Draft not seen — "_s : u"Draft failed — "_s) + Text::clippedLine(draft.detail, 300);
        run.status = EmailAutomationRunStatus::Partial;
    }
    co_return run;
}

} // namespace

QCoro::Task<EmailAutomationRun> EmailAutomationActions::execute(EmailAutomationRule rule, EmailMessageSnapshot message,
                                                                std::stop_token stop)
{
    // One call of arg with all the values fills the places in a single pass, so a "%1" within a
    // subject or body stays as it is. In a chain of calls, a later value would be put into it.
    const QString context = u"From: %1\nSubject: %2\nTo: %3\nUnread: %4\n\n%5"_s.arg(
        message.sender, message.subject, message.recipient, message.isUnread ? u"true"_s : u"false"_s,
        message.bodyPreview);
    const Job job{context, rule.instructions.trimmed(), stop};
    EmailAutomationRun run{.id = EmailAutomationRule::newId(),
                           .ruleId = rule.id,
                           .ruleName = rule.name,
                           .messageId = message.id,
                           .subject = message.subject,
                           .sender = message.sender,
                           .action = rule.action};
    switch (rule.action) {
    case EmailAutomationActionKind::Summarize:
    case EmailAutomationActionKind::HandoffAgent: run.summary = co_await summarizeEmail(job); break;
    case EmailAutomationActionKind::Extract: run.summary = co_await extractDetails(job); break;
    // Returns the run from draftReply directly, as that also sets draftOpened and the status, not
    // just the summary.
    case EmailAutomationActionKind::DraftReply: co_return co_await draftReply(run, message.replyTo, job);
    case EmailAutomationActionKind::FlagUrgent:
        // Needs no brain: the subject, or the sender if there is none, is the message, followed by
        // up to 80 characters of the instructions.
        run.summary = "Urgent: "_L1 + (message.subject.isEmpty() ? message.sender : message.subject);
        if (!rule.instructions.isEmpty())
            run.summary += u" — "_s + Text::first(rule.instructions, 80);
    }
    co_return run;
}

QString EmailAutomationActions::extractEmailAddress(const QString &from)
{
    const qsizetype open = from.indexOf(u'<');
    const qsizetype close = from.indexOf(u'>');
    if (open >= 0 && close > open)
        return from.sliced(open + 1, close - open - 1).trimmed();
    return from.contains(u'@') ? from.trimmed() : QString();
}
