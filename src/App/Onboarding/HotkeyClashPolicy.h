#pragma once

#include "Settings/HotkeyBinding.h"

/// The keys for Type and Talk: the usual ones, or the same with Shift while another program wants those.
namespace HotkeyClashPolicy {

enum class Clash { No, Yes };

struct Resolved
{
    HotkeyBinding type;
    HotkeyBinding talk;
    bool usesRightShift = false;
};

Resolved resolve(Clash clash);

} // namespace HotkeyClashPolicy
