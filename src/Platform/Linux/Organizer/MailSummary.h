#pragma once

#include <QByteArray>
#include <QList>

/// Thunderbird's list of the mail in a folder, its ".msf" file. It alone knows what was read or deleted on a server.
namespace MailSummary {

struct Entry
{
    uint flags = 0; ///< as in "X-Mozilla-Status", and more
    QByteArray place; ///< where it begins in the mbox, or the name of its file; empty if that isn't written down yet
    QByteArray id; ///< its "Message-ID", without brackets and backslashes
};

/// In the order of arrival.
QList<Entry> parse(const QByteArray &text);

} // namespace MailSummary
