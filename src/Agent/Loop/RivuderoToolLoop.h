#pragma once

#include <QString>

#include <optional>

namespace RivuderoToolLoop {

/// The quicker model that Super Fast mode uses in place of the chosen one, if there is such a one.
std::optional<QString> superFastCloudModelOverride();

} // namespace RivuderoToolLoop
