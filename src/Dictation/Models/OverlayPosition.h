#pragma once

#include "Platform/Cases.h"

enum class OverlayPosition { Top, Bottom };
CASES(OverlayPosition, {Top, u"top"}, {Bottom, u"bottom"})
