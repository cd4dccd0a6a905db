#pragma once

#include "App/Updates/AppUpdatePolicy.h"
#include "Platform/Published.h"

/// Whether there is a newer version. It only tells: nothing is downloaded or installed.
class AppUpdateService : public QObject
{
    Q_OBJECT
    PUBLISHED_OPTIONAL(QString, latestVersion, setLatestVersion)
    PUBLISHED(QUrl, downloadURL, setDownloadURL)
    PUBLISHED(bool, isOutdated, setIsOutdated)
    PUBLISHED(QString, lastCheckDetail, setLastCheckDetail, QStringLiteral("Not checked yet"))
    PUBLISHED(bool, isChecking, setIsChecking)
    Q_PROPERTY(bool canCheck READ canCheck CONSTANT)

public:
    explicit AppUpdateService(AppUpdatePolicy::Addresses addresses = {});
    static AppUpdateService &shared();

    /// There is an address to look at.
    bool canCheck() const { return !m_addresses.githubAPIURL.isEmpty() || !m_addresses.feedURL.isEmpty(); }

    /// Checks now, and from then on daily.
    void checkOnLaunchIfNeeded();
    Q_INVOKABLE void checkNow();
    Q_INVOKABLE void openDownload();

private:
    void checkHourly();
    void checkIfDue();
    void noteLatestVersion(const QString &version);
    void noteSuccess(const AppUpdatePolicy::Release &release);

    AppUpdatePolicy::Addresses m_addresses;
    bool m_didAutoCheck = false;
};
