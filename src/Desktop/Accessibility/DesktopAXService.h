#pragma once

#include "Platform/Facilities/Accessibility.h"

#include <QCoroTask>

class DesktopAXWalk;
struct RunningApplication;

/// Reads the controls of another application, off the main thread: of the one whose name or identifier contains
/// `appName`, or, if that is empty, of the frontmost. If no application fits, it is the title of a window, and the
/// application's other windows are left out. An application that hangs or has too many controls yields what
/// could be read in a few seconds. A sensitive one yields nothing.
namespace DesktopAXService {

struct Node
{
    QString role = {};
    QString title = {};
    QString value = {};
    QString description = {};
    QString label = {};
    bool enabled = true;
    std::optional<QRectF> frame = {}; ///< in pixels, as `MacHID::click` takes them
    QString path = {};
    int depth = 0;
    int score = 0;
    std::optional<QString> url = {};
    std::optional<bool> isTicked = {};

    bool operator==(const Node &) const = default;
};

struct SnapshotRequest
{
    QString appName = {};
    int maxNodes = 0;
    int maxDepth = 10;
    bool interactiveOnly = true;
    bool windowsOnly = false;
    std::function<bool(const Node &)> isSought = {}; ///< ends the snapshot with that node; called on another thread
};

struct Snapshot
{
    QList<Node> nodes = {};
    std::optional<int> pid = {}; ///< none without trust or application
    QString appName = {};
    QString bundleId = {};
    bool isWhole = true; ///< else time ran out before the limits were reached
};

struct Search
{
    QString text;
    QString appName = {};
    QString role = {}; ///< or its ending
    bool exact = false;
    int maxResults = 10;
    bool windowsOnly = false;
    int maxDepth = 11;
    std::optional<int> maxVisitedNodes = {};
};

struct Match
{
    Node node;
    AccessibleElement element;
    int pid = 0;
    bool isShowing = true; ///< false in a list or menu that is closed
    AccessibleElement window = {}; ///< the one that the control lies in
    bool isInPage = false;
};

/// The best first.
struct Matches : QList<Match>
{
    bool isWhole = true; ///< else time ran out, and there may be more
};

struct Labels : QStringList
{
    bool isWhole = true;
};

/// The application in front; while the island has the keyboard, the one whose window lies on top. Neither function
/// answers with this program itself, and both read the disk.
std::optional<RunningApplication> frontApp();
std::optional<RunningApplication> resolveApp(const QString &name);
/// Through the windows that `name` means, of the process that `resolveApp` has found.
DesktopAXWalk walkThrough(int pid, const QString &name);
/// The one of them that lies in front; of no role if there is none.
AccessibleDetails frontWindow(int pid, const QString &name);

QCoro::Task<Snapshot> snapshot(SnapshotRequest request);
/// "AXButton: Save" or "AXCheckBox off: Newsletter"; each label once.
QCoro::Task<Labels> labels(QString appName, int limit);
QCoro::Task<QStringList> buttonLabels(QString appName, int limit);
QCoro::Task<Matches> find(Search search);

} // namespace DesktopAXService
