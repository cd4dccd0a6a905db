#pragma once

#include "Platform/Facilities/Mail.h"

#include <QStringList>

/// Where the user's inbox lies on disk: Thunderbird's, else ~/Maildir, else Evolution's. Not for the main thread.
struct MailStore
{
    QStringList inboxes; ///< Thunderbird's, each an mbox or a folder with one file for each mail
    QString maildir;

    static MailStore find(const QString &home);

    /// When the inbox changes, so does one of these files or folders.
    QStringList watchedPaths() const;
    Mail::Inbox read(Mail::Query query) const;
};
