/*
 * Opens mail drafts and reads the inbox through the platform's mail facility. mailCompose and
 * mailList time their work, turn a mail error into a short failure, and pass their result through
 * reported(), which logs it in reduced form and hands it back whole. mailScanMessages serves
 * callers that want the messages themselves: it returns the inbox or its error unworded. Nothing
 * here sends a mail.
 */
#include "Desktop/Organizer/MailActions.h"

#include "Desktop/MacActionLog.h"
#include "Platform/DateText.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"

#include <QElapsedTimer>

using namespace Qt::StringLiterals;
using Status = MacActionResult::Status;

constexpr qsizetype longestTexts = 18'000; ///< of all mails together, so that a brain gets the last of them, too

/// The log gets nothing of a mail.
static MacActionResult reported(const MacActionResult &result, const QElapsedTimer &time)
{
    // A failure is logged with its text, which comes from the error. Any other result is logged as
    // status and action with an empty detail, since its detail holds addresses, subjects or
    // bodies.
    MacActionLog::emit(result.status == Status::Failed ? result : MacActionResult{result.status, result.action, {}},
                       time.elapsed());
    return result;
}

static MacActionResult mailAutomationFailure(const QString &action, const MailError &error)
{
    return MacActionResult::failed(action, "Mail action failed: "_L1 + Text::clippedLine(error.sentence, 160));
}

QCoro::Task<MacActionResult> MacProductivityService::mailCompose(QString to, QString subject, QString body)
{
    QElapsedTimer time;
    time.start();
    // Trimmed once here, so the draft, the sentence and the evidence all agree, and a field of
    // mere spaces counts as empty.
    const MailDraft draft{to.trimmed(), subject.trimmed(), body.trimmed()};
    const auto opened = co_await Platform::current().mail->openDraft(draft);
    if (!opened)
        co_return reported(mailAutomationFailure(u"mail_compose"_s, opened.error()), time);
    // The request can succeed without a window being seen; the answer is then Partial and says so.
    const bool isSeen = *opened == DraftWindow::Seen;
    QString detail = isSeen ? u"Opened a new Mail draft"_s : u"Asked Mail for a new draft"_s;
    if (!draft.to.isEmpty())
        detail += " to "_L1 + draft.to;
    if (!draft.subject.isEmpty())
        detail += u" — \"%1\""_s.arg(draft.subject);
    const auto orNone = [](const QString &text) { return text.isEmpty() ? u"(none)"_s : text; };
    if (!isSeen)
        detail += ", but saw no window with it yet"_L1;
    co_return reported({isSeen ? Status::Ok : Status::Partial,
                        u"mail_compose"_s,
                        detail + ". Not sent (review & send in Mail)."_L1,
                        {{u"to"_s, orNone(draft.to)}, {u"subject"_s, orNone(draft.subject)}, {u"sent"_s, u"false"_s}}},
                       time);
}

/// A long subject leaves room for the sender. Without the time, a model takes all of these for today's.
static QString mailLine(const EmailMessageSnapshot &message)
{
    const QString subject = message.subject.isEmpty() ? u"(no subject)"_s : Text::clippedLine(message.subject, 80);
    const QString line = u"%1 — %2 [%3]"_s.arg(subject, Text::clippedLine(message.sender, 50),
                                               message.isUnread ? u"unread"_s : u"read"_s);
    // A mail without a valid date gets no time at all instead of a wrong one.
    return message.dateReceived.isValid() ? line + u' ' + DateText::moment(message.dateReceived.toLocalTime()) : line;
}

QCoro::Task<MacActionResult> MacProductivityService::mailList(Mail::Query query, MailText text)
{
    QElapsedTimer time;
    time.start();
    // Done before the query is sent, because the size of the inbox is compared with this same
    // limit below.
    query.limit = std::clamp(query.limit, 1, 20);
    const Mail::Inbox inbox = co_await Platform::current().mail->inbox(query);
    if (!inbox)
        co_return reported(mailAutomationFailure(u"mail_list"_s, inbox.error()), time);
    QString detail = (query.unreadOnly ? u"Unread inbox (%1):"_s : u"Recent inbox (%1):"_s).arg(inbox->size());
    for (const EmailMessageSnapshot &message : *inbox) {
        detail += u"\n• "_s + mailLine(message);
        // The mails share longestTexts evenly: 20 of them get 900 characters each, 5 get 3600. The
        // division is inside the loop, so the inbox has at least one mail here.
        if (text == MailText::Yes)
            detail += u'\n'
                + UntrustedContent::fence(u"mail"_s, Text::clipped(message.bodyPreview, longestTexts / inbox->size()));
    }
    // A full list cannot tell whether it was cut, so 20 mails at a limit of 20 get the hint even
    // if there are no more.
    if (inbox->size() == query.limit) // else a model takes these for all
        detail += "\nThere may be more."_L1;
    // Replaces the heading written above, which would otherwise stand alone with a zero.
    if (inbox->isEmpty())
        detail = u"No %1 Mail messages found in Inbox."_s.arg(query.unreadOnly ? u"unread"_s : u"recent"_s);
    co_return reported(
        {Status::Ok,
         u"mail_list"_s,
         detail,
         {{u"count"_s, QString::number(inbox->size())}, {u"unreadOnly"_s, query.unreadOnly ? u"true"_s : u"false"_s}}},
        time);
}

QCoro::Task<Mail::Inbox> MacProductivityService::mailScanMessages(int limit)
{
    // Allows 100 mails, where mailList stops at 20, because no text for a model is built from them
    // here.
    const Mail::Query query{.limit = std::clamp(limit, 1, 100)};
    Mail::Inbox inbox = co_await Platform::current().mail->inbox(query);
    // The error is logged and also returned, so the caller can still tell a failed scan from an
    // empty inbox.
    if (!inbox)
        log("[Mail] scan failed: "_L1 + inbox.error().sentence);
    co_return inbox;
}
