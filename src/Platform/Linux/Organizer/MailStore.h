#pragma once

#include "Platform/Facilities/Mail.h"

#include <QStringList>

/// Where the user's inbox lies on disk: with Thunderbird, else in ~/Maildir, else with Evolution. Not for the main
/// thread.
struct MailStore
{
    QStringList inboxes; ///< Thunderbird's: an mbox, or a folder with one file a mail
    QString maildir;

    static MailStore find(const QString &home);

    /// One of these changes when the inbox does.
    QStringList watchedPaths() const;
    Mail::Inbox read(Mail::Query query) const;
};
