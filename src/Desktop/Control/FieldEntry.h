#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Platform/Result.h"

#include <stop_token>

/// Puts a text into a field of another program, or makes a choice in its list.
namespace FieldEntry {

inline constexpr DesktopGuard guard{
    .action = u"mac_set_field", .trustRecovery = u"Enable Accessibility", .sensitiveRecovery = u"Switch apps."};

/// Returns the way that the field allowed: "ax_set_value" or "click_type". The search of a page begins at once. A long
/// text is not replaced by a short one, as the user may miss it.
[[nodiscard]] QCoro::Task<Result<QString, MacActionResult>> write(DesktopAXService::Match field, QString value,
                                                                  QString app, std::stop_token stop);

/// Whether the field is for several lines and holds some that no brain has put there.
[[nodiscard]] QCoro::Task<bool> holdsUsersText(DesktopAXService::Match field);

} // namespace FieldEntry
