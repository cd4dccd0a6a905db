#include "Quota/QuotaMonitorPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr qint64 freshMilliseconds = 300'000;
constexpr qint64 passingSeconds = 3600;

bool QuotaMonitorPolicy::isMissingCredential(const QString &error)
{
    const QString text = error.toLower();
    return Text::containsAny(text,
                             {u"not logged", u"no session", u"no usable", u"sign in", u"sign-in", u"api keys have no",
                              u"token refresh failed"})
        || (text.contains("missing"_L1) && text.contains("credential"_L1))
        || (text.contains("install"_L1) && text.contains("login"_L1));
}

/// Whether a window has begun anew since the reading, which then tells nothing of it.
static bool hasReset(const ProviderQuota &quota, const QDateTime &now)
{
    return std::ranges::any_of(quota.windows, [&](const QuotaWindow &window) {
        return window.resetsAt && *window.resetsAt > quota.updatedAt && *window.resetsAt <= now;
    });
}

bool QuotaMonitorPolicy::isStale(const ProviderQuota &quota, const QDateTime &now)
{
    const qint64 age = quota.updatedAt.msecsTo(now);
    const bool mayBeMended =
        quota.error && (isMissingCredential(*quota.error) || QuotaProviders::isAuthError(*quota.error));
    return (mayBeMended && quota.provider != QuotaProvider::Claude) || age > freshMilliseconds
        || age < 0 // the clock was set back
        || hasReset(quota, now);
}

bool QuotaMonitorPolicy::replaces(const ProviderQuota &fetched, const ProviderQuota &stored)
{
    if (!fetched.error || !stored.isUsable() || isMissingCredential(*fetched.error))
        return true;
    return Text::containsAny(fetched.error->toLower(), {u"session expired", u"session rejected"})
        || std::abs(stored.updatedAt.secsTo(fetched.updatedAt)) > passingSeconds || hasReset(stored, fetched.updatedAt);
}

static bool isSignedOut(const ProviderQuota &quota)
{
    return quota.error && QuotaMonitorPolicy::isMissingCredential(*quota.error);
}

std::optional<QString> QuotaMonitorPolicy::outcomeLine(QList<ProviderQuota> fetched)
{
    fetched.removeIf([](const ProviderQuota &quota) { return quota.lacksTool; });
    if (std::ranges::all_of(fetched, isSignedOut))
        return std::nullopt;
    const auto ok = std::ranges::count_if(fetched, &ProviderQuota::isUsable);
    const auto failed =
        std::ranges::count_if(fetched, [](const ProviderQuota &quota) { return quota.error.has_value(); });
    if (failed == 0)
        return (ok == 1 ? u"Usage updated · %1 provider"_s : u"Usage updated · %1 providers"_s).arg(ok);
    if (ok == 0)
        return u"Usage refresh failed · retry or check the provider"_s;
    return u"Usage updated · %1 ok · %2 error"_s.arg(ok).arg(failed);
}
