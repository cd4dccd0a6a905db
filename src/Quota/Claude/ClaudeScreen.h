#pragma once

#include "Quota/ProviderQuota.h"

/// What Claude Code prints into a terminal, read as the stream of its characters: cursor movements count for nothing.
namespace ClaudeScreen {

struct AuthStatus
{
    bool loggedIn = false;
    std::optional<QString> authMethod;
    std::optional<QString> subscriptionType;
    std::optional<QString> email;

    static std::optional<AuthStatus> parse(const QString &screen);
};

QString text(const QByteArray &output);

/// The windows of the session and of the week, as far as the screen has them.
QList<QuotaWindow> parseWindows(const QString &screen);

/// Whether the tool waits to be told that it may work in exactly this folder.
bool asksToTrust(const QString &screen, const QString &folder);

} // namespace ClaudeScreen
