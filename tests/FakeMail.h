/*
 * Serves an inbox from a list in memory and notes each draft instead of opening a mail program.
 */
#pragma once

#include "Platform/Facilities/Mail.h"

class FakeMail : public Mail
{
public:
    QList<EmailMessageSnapshot> messages; ///< the newest first
    QList<MailDraft> drafts;

    void arrive(const QString &sender, const QString &subject, const QString &body = {})
    {
        // The id is the count before the insertion, so the first message gets "0" and the next
        // "1", which then stands ahead of it.
        messages.prepend({.id = QString::number(messages.size()), .subject = subject, .sender = sender, .bodyPreview = body});
    }

    // A limit beyond the size gives the whole list.
    QCoro::Task<Inbox> inbox(Query query) override { co_return messages.mid(0, query.limit); }

    QCoro::Task<Result<DraftWindow, MailError>> openDraft(MailDraft draft) override
    {
        drafts << draft;
        co_return DraftWindow::Seen;
    }
};
