#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"

/// Which controls are worth listing, and how well one fits a label.
namespace DesktopAXPolicy {

bool isInteractive(QStringView role);
bool isContainer(QStringView role);
/// A button and its like: a click on it does something.
bool isStrongControl(QStringView role);
bool frameOnScreen(const QRectF &frame, const QList<QRectF> &screens);
/// `query` is trimmed and in lower case. None if the node does not fit.
std::optional<int> scoreNode(const DesktopAXService::Node &node, const QString &query, const QString &roleFilter,
                             bool exact);

} // namespace DesktopAXPolicy
