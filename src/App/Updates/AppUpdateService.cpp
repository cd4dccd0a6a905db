/*
 * Looks for a newer release, publishes the result as properties and remembers it in the
 * preferences. The constructor restores the last known release, so there is something to show
 * before any check. Checks start at launch, by hand, on an hourly tick or when the computer wakes;
 * the last two go through checkIfDue, which lets them pass only once the last success is a day
 * old. All of them end in checkNow, which runs one check at a time and hands a found release to
 * noteSuccess.
 */
#include "App/Updates/AppUpdateService.h"

#include "Platform/Facilities/Power.h"
#include "Platform/Network/Http.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using AppUpdatePolicy::Release;

static constexpr QStringView latestVersionKey = u"updates.latestVersion";
static constexpr QStringView downloadURLKey = u"updates.downloadURL";
static constexpr QStringView lastSuccessKey = u"updates.lastSuccess"; ///< seconds since 1970

static PreferenceStore &store()
{
    return Platform::current().preferences->standard();
}

static qint64 secondsNow()
{
    return Platform::current().clock->now().toSecsSinceEpoch();
}

static QString runningVersion()
{
    return AppUpdatePolicy::bundledVersion(Platform::current().bundle.version);
}

/// Empty after any failure.
static QCoro::Task<QByteArray> fetch(QUrl url)
{
    // An address that is not set counts as a failed fetch, without a request.
    if (url.isEmpty())
        co_return {};
    const auto answer = co_await Http::send({.url = url, .limit = 12s, .limitInAll = 12s}, {});
    co_return answer && answer->status == 200 ? answer->body : QByteArray();
}

static QCoro::Task<std::optional<Release>> findLatest(AppUpdatePolicy::Addresses addresses)
{
    // The feed is asked only if the first address gave no usable release, be it for want of an
    // address, a failed request or a draft.
    const QByteArray document = co_await fetch(addresses.githubAPIURL);
    if (const auto release = AppUpdatePolicy::parseGitHub(document))
        co_return release;
    const QByteArray feed = co_await fetch(addresses.feedURL);
    co_return AppUpdatePolicy::parseAppcast(feed);
}

AppUpdateService::AppUpdateService(AppUpdatePolicy::Addresses addresses) : m_addresses(std::move(addresses))
{
    const QUrl stored(store().text(downloadURLKey).value_or(QString()));
    setDownloadURL(stored.isValid() && stored.scheme() == "https"_L1 ? stored : m_addresses.latestDownloadURL);
    if (const auto version = store().text(latestVersionKey)) {
        // This must come before the line is worded, as it sets isOutdated. The stored version is
        // compared with the running one anew, so once the update is installed it no longer shows
        // as ready.
        noteLatestVersion(*version);
        setLastCheckDetail((isOutdated() ? "Update ready: "_L1 : "Last checked release: "_L1) + *version);
    }
}

AppUpdateService &AppUpdateService::shared()
{
    return Platform::current().shared<AppUpdateService>();
}

void AppUpdateService::checkOnLaunchIfNeeded()
{
    // A second call would start a second chain of hourly ticks and connect the wake signal twice.
    if (std::exchange(m_didAutoCheck, true))
        return;
    checkNow();
    checkHourly();
    connect(Platform::current().power.get(), &Power::didWake, this, &AppUpdateService::checkIfDue);
}

void AppUpdateService::checkHourly()
{
    // Each tick sets up the next. Ticking hourly, though a success lasts a day, lets a failed
    // check be repeated after an hour.
    Platform::current().clock->after(1h, this, [this] {
        checkIfDue();
        checkHourly();
    });
}

void AppUpdateService::checkIfDue()
{
    const auto lastSuccess = store().number(lastSuccessKey);
    // No stored success means a check is due, and so does an age below zero, which arises when the
    // clock was set back after the last success.
    const std::chrono::duration<double> age(double(secondsNow()) - lastSuccess.value_or(0));
    if (!lastSuccess || age < 0s || age >= 24h)
        checkNow();
}

void AppUpdateService::checkNow()
{
    if (isChecking())
        return;
    if (!canCheck())
        return setLastCheckDetail(u"There is no address to look for updates at yet."_s);
    setIsChecking(true);
    QCoro::connect(findLatest(m_addresses), this, [this](const std::optional<Release> &release) {
        if (release)
            noteSuccess(*release);
        else
            setLastCheckDetail(u"Could not check for updates. Will retry automatically."_s);
        setIsChecking(false);
    });
}

void AppUpdateService::noteLatestVersion(const QString &version)
{
    setLatestVersion(version);
    setIsOutdated(AppUpdatePolicy::compare(version, runningVersion()) > 0);
}

void AppUpdateService::noteSuccess(const Release &release)
{
    setDownloadURL(release.url);
    noteLatestVersion(release.version);
    setLastCheckDetail(isOutdated()
                           ? u"Update ready: %1. This computer has %2."_s.arg(release.version, runningVersion())
                           : u"Up to date: %1. Checked daily."_s.arg(runningVersion()));
    // Written only after a success. A failed check leaves the old time in place, so the next tick
    // or wake finds a check still due.
    store().set(lastSuccessKey, secondsNow());
    store().set(latestVersionKey, release.version);
    store().set(downloadURLKey, release.url.toString(QUrl::FullyEncoded));
}

void AppUpdateService::openDownload()
{
    if (downloadURL().isEmpty())
        return setLastCheckDetail(u"There is no address to download from yet."_s);
    KeyFocus::shared().open(downloadURL());
}

#include "moc_AppUpdateService.cpp"
