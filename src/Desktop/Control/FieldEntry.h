#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Platform/Result.h"

#include <stop_token>

/// Puts a text into a field of another program, or makes a choice in its list.
namespace FieldEntry {

inline constexpr DesktopGuard guard{
    .action = u"mac_set_field", .trustRecovery = u"Enable Accessibility", .sensitiveRecovery = u"Switch apps."};

/// By whatever way the field allows, which is the answer. A text that he would miss stays.
[[nodiscard]] QCoro::Task<Result<QString, MacActionResult>> write(DesktopAXService::Match field, QString value,
                                                                  QString app, std::stop_token stop);

} // namespace FieldEntry
