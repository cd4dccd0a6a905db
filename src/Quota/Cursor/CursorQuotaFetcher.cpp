#include "Quota/Cursor/CursorQuotaFetcher.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Database.h"
#include "Platform/Text.h"
#include "Quota/JWTPayload.h"
#include "Quota/QuotaDates.h"
#include "Quota/QuotaHTTP.h"
#include "Settings/QuotaSettings.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct EditorSession
{
    QString token;
    std::optional<QString> email;
    std::optional<QString> membershipType;
};

constexpr QStringView noSession = u"Cursor: no session — open Cursor or %1 to sign in";

QuotaFetchError signedOut(const QString &sentenceWithDashboard)
{
    return {QuotaFetchError::NotLoggedIn, sentenceWithDashboard.arg(reauthURL(QuotaProvider::Cursor).toString())};
}

QuotaFetchError unreadable(const DatabaseError &error)
{
    return {QuotaFetchError::ParseFailed, "Cursor: sqlite3 read failed: "_L1 + Text::first(error.sentence, 120)};
}

Result<QString, QuotaFetchError> readAuthValue(const QString &key, const Database &database)
{
    const auto query = database.prepare(u"SELECT value FROM ItemTable WHERE key = ?"_s);
    if (!query)
        return unreadable(query.error());
    const auto values = query->rows({key}, [](const Database::Row &row) { return row.text(0).trimmed(); });
    if (!values)
        return unreadable(values.error());
    if (values->value(0).isEmpty())
        return signedOut(noSession.toString());
    return values->first();
}

Result<EditorSession, QuotaFetchError> readSession(const QString &path)
{
    if (!QFileInfo::exists(path))
        return QuotaReading::withoutSignIn(u"cursor"_s, path, signedOut(noSession.toString()).message);
    const auto database = Database::open(path);
    if (!database)
        return unreadable(database.error());
    const auto token = readAuthValue(u"cursorAuth/accessToken"_s, *database);
    if (!token)
        return token.error();
    const auto ifThere = [&database](const QString &key) {
        const auto value = readAuthValue(key, *database);
        return value ? std::optional(*value) : std::nullopt;
    };
    return EditorSession{*token, ifThere(u"cursorAuth/cachedEmail"_s), ifThere(u"cursorAuth/stripeMembershipType"_s)};
}

Result<QByteArray, QuotaFetchError> sessionCookie(const QString &token, const QDateTime &now)
{
    const auto claims = JWTPayload::decode(token);
    if (!claims)
        return claims.error();
    const auto expiry = QuotaDates::fromUnixSeconds(Json::as<double>(claims->value("exp"_L1)));
    if (expiry && *expiry - now < 60s)
        return signedOut(u"Cursor: session expired — re-auth at %1 or open Cursor"_s);
    const QStringList subject = claims->value("sub"_L1).toString().split(u'|', Qt::SkipEmptyParts);
    if (subject.isEmpty())
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Cursor: access token is missing a user id"_s};
    return QByteArray("WorkosCursorSessionToken=" + subject.last().toUtf8() + "%3A%3A" + token.toUtf8());
}

QCoro::Task<QuotaReading::Outcome> askForUsage(QProcessEnvironment env, std::stop_token stop)
{
    const auto session =
        co_await Background::ResultOf([env] { return readSession(CursorQuotaFetcher::stateDBURL(env)); });
    if (stop.stop_requested())
        co_return QuotaReading::stopped;
    if (!session)
        co_return session.error();
    const auto cookie = sessionCookie(session->token, Platform::current().clock->now());
    if (!cookie)
        co_return cookie.error();

    const QUrl url(BrillhavenSettings::cursorWebOrigin() + "/api/usage-summary"_L1);
    const HttpHeaders headers{{"Cookie", *cookie}};
    const auto answer = co_await QuotaHTTP::get(url, headers, stop);
    const auto body = QuotaHTTP::body(answer, signedOut(u"Cursor: session rejected — re-auth at %1"_s).message);
    co_return body ? CursorQuotaFetcher::quota(*body, session->email, session->membershipType) : body.error();
}

} // namespace

QString CursorQuotaFetcher::stateDBURL(const QProcessEnvironment &env)
{
    const QString configuration = env.value(u"XDG_CONFIG_HOME"_s);
    return (configuration.startsWith(u'/') ? configuration : Platform::current().folders.home + "/.config"_L1)
        + "/Cursor/User/globalStorage/state.vscdb"_L1;
}

QuotaReading::Outcome CursorQuotaFetcher::quota(const QByteArray &usageSummary, const std::optional<QString> &email,
                                                const std::optional<QString> &fallbackPlan)
{
    const QJsonObject summary = Json::parse(usageSummary).toObject();
    const auto cycleEnd = Json::as<QString>(summary["billingCycleEnd"_L1]);
    const auto membershipType = Json::as<QString>(summary["membershipType"_L1]);
    std::optional<QJsonObject> individualUsage, plan;
    std::optional<qint64> used, limit;
    std::optional<double> percent;
    // What has another type than usual is left out, and the rest is shown.
    bool isWhole = Json::read(summary, "individualUsage"_L1, individualUsage);
    isWhole &= Json::read(individualUsage.value_or(QJsonObject()), "plan"_L1, plan);
    isWhole &= Json::read(plan.value_or(QJsonObject()), "totalPercentUsed"_L1, percent);
    isWhole &= Json::read(plan.value_or(QJsonObject()), "used"_L1, used, "limit"_L1, limit);
    // An answer without any known member would make the meter vanish without a word.
    const bool isKnown = cycleEnd || membershipType || individualUsage;
    if (!isKnown || (!isWhole && !percent && !(used && limit)))
        return QuotaFetchError{QuotaFetchError::ParseFailed, u"Cursor: usage-summary not decodable"_s};

    ProviderQuota quota{.identity = QuotaReading::identity(email, membershipType ? membershipType : fallbackPlan)};
    if (!plan)
        return quota;
    QuotaWindow cycle{.label = u"Cycle"_s, .resetsAt = QuotaDates::parse(cycleEnd.value_or(QString()))};
    if (used && limit) {
        cycle.usedPercent = QuotaReading::percentOf(*used, *limit);
        cycle.detail = QuotaReading::spending(*used, *limit);
    }
    if (percent)
        cycle.usedPercent = QuotaReading::clampedPercent(*percent);
    quota.windows << cycle;
    return quota;
}

QCoro::Task<ProviderQuota> CursorQuotaFetcher::fetch(QProcessEnvironment env, std::stop_token stop)
{
    return QuotaReading::record(QuotaProvider::Cursor, askForUsage(std::move(env), stop), stop);
}
