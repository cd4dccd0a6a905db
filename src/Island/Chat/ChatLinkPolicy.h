#pragma once

#include <QList>
#include <QUrl>

struct ChatLink
{
    qsizetype start;
    qsizetype length;
    QUrl url;
};

namespace ChatLinkPolicy {

/// Web and mail addresses only, so that a click on a reply never opens a file or starts a program.
QList<ChatLink> linksIn(const QString &text);

} // namespace ChatLinkPolicy
