#pragma once

#include <QByteArray>
#include <QList>

/// Thunderbird's list of the mail in a folder, its ".msf" file. Only this list tells what was read or deleted on a
/// server.
namespace MailSummary {

struct Entry
{
    uint flags = 0; ///< as in "X-Mozilla-Status", and more
    QByteArray place; ///< where the mail begins in the mbox, or the name of its file; empty if that isn't noted yet
    QByteArray id; ///< the mail's "Message-ID", without brackets and backslashes
};

/// In the order of arrival.
QList<Entry> parse(const QByteArray &text);

} // namespace MailSummary
