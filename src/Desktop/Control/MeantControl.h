#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Desktop/Control/DesktopMacTools.h"

/// Which control of another program a brain means by a label. Each row of a list may have its "Delete": the one that is meant
/// is called “Delete, in “Bob: contract””, and so the user knows to what he says yes.
namespace MeantControl {

/// Brains also copy the whole line of a list of labels: "AXButton: Save".
QString labelIn(QString line);

using Found = Result<DesktopAXService::Match, MacActionResult>;

[[nodiscard]] QCoro::Task<Found> toPress(DesktopMacTools::Click click, DesktopGuard tool);
/// The field itself, where the label is that of its caption or of the box around it.
[[nodiscard]] QCoro::Task<Found> toFill(QString label, QString app, DesktopGuard tool);

/// Some pages make all anew for each change, be it that of a clock.
[[nodiscard]] QCoro::Task<bool> isGone(DesktopAXService::Match match);

} // namespace MeantControl
