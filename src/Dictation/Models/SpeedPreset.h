#pragma once

#include "Platform/Cases.h"

enum class SpeedPreset { FastEnglish, Balanced, Accurate };
CASES(SpeedPreset, {FastEnglish, u"fastEnglish"}, {Balanced, u"balanced"}, {Accurate, u"accurate"})
