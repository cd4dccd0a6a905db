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

/// Knows an application by the name of its executable, so also one that shows no window to X11.
class DesktopApplications : public Applications
{
public:
    /// `tableFile` lists the `KnownApplication`s but this program.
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

    /// A process that is no application. Most are, and asking them all each time would be slow.
    struct Stranger
    {
        Clock::Duration since;
        bool isSettled; ///< a young one may be a launcher that has yet to become the application
    };
    mutable std::mutex m_guard;
    mutable QHash<int, Stranger> m_strangers;
    /// By the class of its window and its process. The user types on while all desktop entries are read for a name.
    mutable QHash<std::pair<QString, int>, RunningApplication> m_owners;
};
