#pragma once

#include "Island/HealthStripItem.h"

namespace HealthStripVisibility {

inline constexpr int mostRows = 3;

/// The gravest items, the gravest first.
QList<HealthStripItem> visible(QList<HealthStripItem> items);

} // namespace HealthStripVisibility
