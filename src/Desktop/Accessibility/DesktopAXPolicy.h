#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Platform/Facilities/Windows.h"

/// Which controls are worth listing, and how well one fits a label.
namespace DesktopAXPolicy {

bool isInteractive(QStringView role);
bool isContainer(QStringView role);
/// A button and its like: a click on it does something.
bool isStrongControl(QStringView role);
/// By the desktops' convention, "Print…" opens a dialog.
bool opensDialog(const QString &title);
/// A window or a whole program: a click on its middle would hit any of its controls.
bool isWindow(QStringView role);
/// Whether the part isn't to be seen, though it tells a place where something else is shown: Qt does so with the rows of a
/// closed list, and Qt 5 only gives that list no place.
bool isHiddenBy(const AccessibleDetails &box, const AccessibleDetails &part, bool isInPage);
/// Opens a menu, and does nothing else.
bool opensMenu(const AccessibleDetails &control);
bool frameOnScreen(const QRectF &frame, const QList<QRectF> &screens);
/// A lower score means that the label says something else besides: "Delete all" for "Delete".
inline constexpr int leastOfWholeLabel = 110;
/// None if the node does not fit.
std::optional<int> scoreNode(const DesktopAXService::Node &node, const QString &text, const QString &roleFilter,
                             bool exact);

/// Row and column of a sheet's cell, from 0: "B4" is the fourth and the second.
std::optional<std::pair<int, int>> cellAddress(const QString &label);
/// LibreOffice goes by the language of the session, whatever the desktop has set for numbers.
QString decimalPointOfSheets();

/// Without what comes and goes by itself: "*plan.txt", "(3) Inbox", "Build 45%", "Film 1:07", the turning wheel of a
/// terminal.
QString lastingTitle(QString title);
/// The first window that has this title, whole or cut as the list of open windows shows it; else the only one whose
/// `lastingTitle` is that, or goes on with a place or a program.
std::optional<DesktopWindow> windowTitled(const QList<DesktopWindow> &frontFirst, const QString &title);
/// The window and those that it was opened for, the nearest first.
QList<WindowId> withOwners(const QList<DesktopWindow> &windows, WindowId id);
/// Leaves out its program's other windows: those that were neither opened for it, nor ask something for them all.
QList<DesktopWindow> withoutSiblings(const QList<DesktopWindow> &frontFirst, const DesktopWindow &window);

/// The program's window with that title, or else its front one.
std::optional<DesktopWindow> windowOf(const QList<DesktopWindow> &frontFirst, int pid, const QString &title);

/// Whether the program's name stands behind the document's: "Calc" in "Rent - Calc".
bool isNamedInTitle(const QString &title, const QString &program);

/// The process whose controls the user can reach while working in the program `pid`. Usually that is the program
/// itself. While the desktop portal asks where to save a file, it is the portal, whose dialog blocks the program; and 0
/// if the portal shows such dialogs for several programs, as nothing tells which belongs to which.
int processInReach(const QList<DesktopWindow> &frontFirst, int pid);

} // namespace DesktopAXPolicy
