#pragma once

#include <QList>
#include <QObject>
#include <QStringList>

#include <optional>

struct RunningApplication
{
    int pid = 0;
    QString bundleIdentifier;
    QString name;
    QString bundlePath; ///< empty if it has none
    QString executable;
};

/// The desktop's applications, Brillhaven among them. The program's rules know some by a bundle identifier; of all
/// others the name of the desktop entry serves as identifier. All but `isActive` is safe from any thread.
class Applications : public QObject
{
    Q_OBJECT

public:
    /// The main process of each that this user runs.
    virtual QList<RunningApplication> running() const { return {}; }
    std::optional<RunningApplication> firstRunning(const QString &bundleIdentifier) const;
    /// Whatever has a window, the front one first. An unknown program may have no identifier. Looks at the disk.
    virtual QList<RunningApplication> withWindows() const { return {}; }
    virtual std::optional<RunningApplication> frontmost() const { return {}; } ///< looks at the disk

    /// The identifier of the installed application that has this name in the desktop's menu, in any letter case; empty
    /// without one.
    virtual QString identifierNamed(const QString & /*name*/) const { return {}; }
    /// The names in the desktop's menu, and of the known applications that can be started. Looks at the disk.
    virtual QStringList installedNames() const { return {}; }
    /// The desktop's name for the application that this identifier starts here; empty if that is not known. Looks at
    /// the disk.
    virtual QString nameOf(const QString & /*bundleIdentifier*/) const { return {}; }
    /// Where it is installed; empty if it is not.
    virtual QString installed(const QString & /*bundleIdentifier*/) const { return {}; }

    /// Starts an installed application, which outlives Brillhaven; false if that fails.
    virtual bool launch(const QString & /*bundleIdentifier*/) { return false; }
    /// Starts an installed application to open a file or folder, named by its whole path.
    virtual bool launchWith(const QString & /*bundleIdentifier*/, const QString & /*path*/) { return false; }
    /// Asks for a running application to come to the front. False if it has no window, or if it is another copy of
    /// Brillhaven that doesn't answer.
    virtual bool activate(int /*pid*/) { return false; }

    /// Whether a window of Brillhaven has the keys.
    virtual bool isActive() const { return false; }
    Q_SIGNAL void becameActive();
    /// The user has started another copy of Brillhaven, which has activated this one instead.
    Q_SIGNAL void reopenRequested();
    /// For the program's end: a copy that is started from now on gets no answer, and takes this one's place.
    virtual void refuseReopening() {}
};
