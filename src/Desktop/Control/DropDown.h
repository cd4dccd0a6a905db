#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"

#include <QCoroTask>
#include <QStringList>

#include <stop_token>

/// A box that takes no text, only a choice from the list that it drops down.
namespace DropDown {

/// As far as the box's program tells them while the list is closed. Not for the main thread.
QStringList choices(const Accessibility &accessibility, const AccessibleElement &box);

/// Opens the list and takes the choice there, as a hand would, where a web page notices no other way. `app` is the one
/// that the box lies in. False if the list has no such choice or did not take it.
[[nodiscard]] QCoro::Task<bool> choose(DesktopAXService::Match box, QString choice, QString app, std::stop_token stop);

} // namespace DropDown
