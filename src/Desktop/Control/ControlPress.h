#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Platform/Facilities/Windows.h"

#include <QCoroTask>

#include <stop_token>

/// Works one control of another program as a hand would. What can't be pressed where it is comes within reach first:
/// its window to the front, its menu open.
namespace ControlPress {

enum class Outcome {
    Pressed,
    Clicked,
    Disabled,
    Refused,
    NoAnswer, ///< it may or may not be pressed
    Gone, ///< before it could be pressed
};

[[nodiscard]] QCoro::Task<Outcome> press(DesktopAXService::Match match, std::stop_token stop);
/// Brings the control's window to the front first. False if another program would get the click, or if the control's
/// place stays unsure.
[[nodiscard]] QCoro::Task<bool> click(DesktopAXService::Match match, std::stop_token stop);
/// The titles in a menu, be it open or closed.
QStringList itemsOf(const AccessibleElement &menu);
/// What a menu of a menu bar offers, without opening it if its program tells: an open menu takes the keys from a user who writes
/// on. None outside of a menu bar, where a closed menu couldn't be opened again.
[[nodiscard]] QCoro::Task<std::optional<QStringList>> lookInto(DesktopAXService::Match menu, std::stop_token stop);
enum class Where { InFront, AlsoBehind };
struct Reached
{
    std::optional<quint32> behind; ///< the field's window, for `MacHID::typeText`, if the user keeps the keys in another
};
/// For a field that a click doesn't reach, as it may lie beneath the island. None unless it then gets what is typed.
[[nodiscard]] QCoro::Task<std::optional<Reached>> focus(DesktopAXService::Match match, std::stop_token stop,
                                                        Where where = Where::AlsoBehind);
/// Brings the control's window to the front if it is LibreOffice's and the user is in another one of those: that one
/// would get what is meant for the control.
[[nodiscard]] QCoro::Task<> showIfBehindOther(DesktopAXService::Match match, std::stop_token stop);
/// Ends in a pause of the user's: a long one if he writes in the control's own window, whose focus is about to move.
[[nodiscard]] QCoro::Task<> waitForPause(DesktopAXService::Match match, std::stop_token stop);
/// Only if he writes in that window.
[[nodiscard]] QCoro::Task<> waitForPauseThere(DesktopAXService::Match match, std::stop_token stop);
/// The control's window, by the title that it has now.
[[nodiscard]] QCoro::Task<std::optional<DesktopWindow>> windowOf(DesktopAXService::Match match);
/// If the user writes in the control's own window, his keys wait until `KeyFocus::passKeysOn`.
[[nodiscard]] QCoro::Task<> holdKeys(DesktopAXService::Match match);
/// False if the user has gone on in the control's own window since.
[[nodiscard]] QCoro::Task<bool> mayMoveFocus(DesktopAXService::Match match, std::stop_token stop);
/// Chromium takes the keys once one of its fields gets the focus. A user who writes elsewhere has them back at once.
[[nodiscard]] QCoro::Task<> letUserWriteOn(DesktopAXService::Match match);
/// Whether what is typed now goes to that control.
[[nodiscard]] QCoro::Task<bool> isFocused(DesktopAXService::Match match);

} // namespace ControlPress
