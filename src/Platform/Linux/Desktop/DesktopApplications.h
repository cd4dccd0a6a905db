#pragma once

#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Clock.h"
#include "Platform/Linux/Desktop/KnownApplication.h"
#include "Platform/Linux/ReopenSocket.h"

#include <QHash>

#include <mutex>

class Platform;
struct DesktopEntry;
struct DesktopWindow;

/// Recognizes an application by the name of its executable, so also one that shows no window to X11.
class DesktopApplications : public Applications
{
public:
    /// `tableFile` lists the `KnownApplication`s except Brillhaven.
    DesktopApplications(const Platform &platform, const QString &tableFile);

    QList<RunningApplication> running() const override;
    QList<RunningApplication> withWindows() const override;
    std::optional<RunningApplication> frontmost() const override;
    QString identifierNamed(const QString &name) const override;
    QStringList installedNames() const override;
    QString nameOf(const QString &bundleIdentifier) const override;
    QString installed(const QString &bundleIdentifier) const override;
    bool launch(const QString &bundleIdentifier) override;
    bool launchWith(const QString &bundleIdentifier, const QString &path) override;
    bool activate(int pid) override;
    bool isActive() const override;
    void refuseReopening() override { m_reopenSocket.close(); }

private:
    std::optional<RunningApplication> applicationOf(int pid) const;
    const KnownApplication *knownBy(const QString &executable) const;
    RunningApplication ownerOf(const DesktopWindow &window, const QList<DesktopEntry> &entries) const;
    QStringList startCommand(const QString &bundleIdentifier) const;

    const Platform &m_platform;
    QList<KnownApplication> m_known;
    ReopenSocket m_reopenSocket{[this] { Q_EMIT reopenRequested(); }};

    /// A process that is no application. Most are such, and looking at them all each time would be slow.
    struct Stranger
    {
        Clock::Duration since;
        bool isSettled; ///< false for a young process, which may be a launcher and still become the application
    };
    mutable std::mutex m_guard;
    mutable QHash<int, Stranger> m_strangers;
    /// The owners of active windows, by window class and process: finding one reads all desktop entries, too slow for
    /// each key that the user types.
    mutable QHash<std::pair<QString, int>, RunningApplication> m_owners;
};
