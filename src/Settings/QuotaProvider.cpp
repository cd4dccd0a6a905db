/*
 * Answers questions about a provider from one table, whose rows are indexed by the number of the
 * enum case. The rows must therefore stand in the order of QuotaProvider. A new case needs a row
 * here and a place in allCases, or fromRawValue won't find it.
 */
#include "Settings/QuotaProvider.h"

#include "Platform/Text.h"

constexpr struct
{
    // rawValue is also what a ProviderSetSetting stores, so a renamed one is skipped when older
    // lists are read.
    QStringView rawValue, displayName, reauthLabel, reauthURL;
} providers[] = {
    {u"codex", u"Codex", u"Login", u"https://chatgpt.com/"},
    {u"cursor", u"Cursor", u"Re-auth", u"https://cursor.com/dashboard"},
    {u"grok", u"Grok", u"Login", u"https://accounts.x.ai/"},
    {u"claude", u"Claude", u"Login", u"https://claude.ai/settings/usage"},
};

QString QuotaProviders::rawValue(QuotaProvider provider)
{
    return providers[int(provider)].rawValue.toString();
}

std::optional<QuotaProvider> QuotaProviders::fromRawValue(QStringView word)
{
    for (const QuotaProvider provider : allCases) {
        if (providers[int(provider)].rawValue == word)
            return provider;
    }
    return {};
}

QString QuotaProviders::displayName(QuotaProvider provider)
{
    return providers[int(provider)].displayName.toString();
}

QString QuotaProviders::reauthLabel(QuotaProvider provider)
{
    return providers[int(provider)].reauthLabel.toString();
}

QUrl QuotaProviders::reauthURL(QuotaProvider provider)
{
    return {providers[int(provider)].reauthURL.toString()};
}

bool QuotaProviders::isAuthError(const QString &error)
{
    // The error is lowered first, so the words here must be in lower case to match.
    return Text::containsAny(error.toLower(),
                             {u"session", u"sign in", u"sign-in", u"not logged", u"expired", u"rejected", u"re-sign",
                              u"refresh failed", u"auth", u"401", u"403"});
}

#include "moc_QuotaProvider.cpp"
