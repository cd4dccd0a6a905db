#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Desktop/Control/DesktopMacTools.h"

/// Which control of another program a brain means by a label. Each row of a list may have its "Delete": the one that is
/// meant is called “Delete, in “Bob: contract””, and the question whether it may be pressed names it so too.
namespace MeantControl {

/// Brains also copy the whole line of a list of labels: "AXButton: Save".
QString labelIn(QString line);

using Found = Result<DesktopAXService::Match, MacActionResult>;

[[nodiscard]] QCoro::Task<Found> toPress(DesktopMacTools::Click click, DesktopGuard tool);
/// The menu that the brain has just looked into: of two controls with one name, it means the one in there.
void noteMenu(std::optional<AccessibleElement> menu);
/// Of a cell; empty for all else.
QString sheetOf(const AccessibleElement &cell);
/// The field itself, where the label is that of its caption or of the box around it.
[[nodiscard]] QCoro::Task<Found> toFill(QString label, QString app, DesktopGuard tool);

/// Whether the control no longer exists: some pages build all of theirs anew when anything changes, even a clock.
[[nodiscard]] QCoro::Task<bool> isGone(DesktopAXService::Match match);

} // namespace MeantControl
