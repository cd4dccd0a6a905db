#pragma once

#include "Platform/Result.h"

#include <QCoroTask>
#include <QDateTime>
#include <QList>
#include <QString>

/// A message of the inbox. All its texts are the sender's words.
struct EmailMessageSnapshot
{
    QString id; ///< the same at each reading
    QString subject; ///< on one line
    QString sender; ///< an address, or a name and the address in angle brackets; neither holds such brackets itself
    QString recipient; ///< the address of the first recipient
    bool isUnread = true;
    QString bodyPreview;
    QDateTime dateReceived = {}; ///< invalid if it is not known
    QString replyTo = {}; ///< the address that answers are to go to, if it isn't the sender's

    bool operator==(const EmailMessageSnapshot &) const = default;
};

struct MailDraft
{
    QString to;
    QString subject;
    QString body;
};

enum class DraftWindow { Seen, NotSeen };

struct MailError
{
    QString sentence;
};

/// Drafts, and the inbox on this machine. Nothing here sends a mail or changes one.
class Mail
{
public:
    struct Query
    {
        int limit = 20;
        bool unreadOnly = false;

        bool operator==(const Query &) const = default;
    };
    using Inbox = Result<QList<EmailMessageSnapshot>, MailError>;

    virtual ~Mail() = default;

    /// The newest first. No mail store is an error, not an empty inbox.
    [[nodiscard]] virtual QCoro::Task<Inbox> inbox(Query) { co_return none(); }
    /// Opens the draft in a window of the user's mail program, which may first ask for an account, or open it in a tab.
    [[nodiscard]] virtual QCoro::Task<Result<DraftWindow, MailError>> openDraft(MailDraft) { co_return none(); }

private:
    static MailError none() { return {QStringLiteral("There is no mail program.")}; }
};
