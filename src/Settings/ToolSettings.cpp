/*
 * Reads a stored threshold as a number, then clamps it or takes the default.
 */
#include "Settings/ToolSettings.h"

#include <algorithm>

int BrillhavenSettings::ThresholdSetting::operator()() const
{
    const double stored = TextSetting{key}().toDouble();
    return stored >= 1 ? int(std::clamp<double>(stored, least, most)) : byDefault;
}
