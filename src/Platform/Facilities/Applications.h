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

/// The desktop applications that are known by a bundle identifier, this program among them. The name of a desktop entry
/// serves as the identifier of any other. All but `isActive` is safe from any thread.
class Applications : public QObject
{
    Q_OBJECT

public:
    /// The main process of each that this user runs.
    virtual QList<RunningApplication> running() const { return {}; }
    std::optional<RunningApplication> firstRunning(const QString &bundleIdentifier) const;
    /// Whatever has a window, the front one first; a stranger may have no identifier. Both look at the disk.
    virtual QList<RunningApplication> withWindows() const { return {}; }
    virtual std::optional<RunningApplication> frontmost() const { return {}; }

    /// The identifier of the installed one that the desktop's menu calls so, in any letter case; empty without one.
    virtual QString identifierNamed(const QString & /*name*/) const { return {}; }
    /// What the desktop's menu offers, and the known ones that can be started. Looks at the disk.
    virtual QStringList installedNames() const { return {}; }
    /// How the desktop calls what that identifier starts here; empty if that is not known. Looks at the disk.
    virtual QString nameOf(const QString & /*bundleIdentifier*/) const { return {}; }
    /// Where it is installed; empty if it is not.
    virtual QString installed(const QString & /*bundleIdentifier*/) const { return {}; }

    /// Starts an installed one, which outlives this program; false if that fails.
    virtual bool launch(const QString & /*bundleIdentifier*/) { return false; }
    /// The same, to open a file or folder, named by its whole path.
    virtual bool launchWith(const QString & /*bundleIdentifier*/, const QString & /*path*/) { return false; }
    /// Asks for it to come to the front; false if there is nothing to bring there, or another copy of this program
    /// doesn't answer.
    virtual bool activate(int /*pid*/) { return false; }

    /// Whether a window of this program has the keys.
    virtual bool isActive() const { return false; }
    Q_SIGNAL void becameActive();
    /// Another copy of this program has activated this one.
    Q_SIGNAL void reopenRequested();
    /// For the program's end: other copies get no answer any more, and take this one's place.
    virtual void refuseReopening() {}
};
