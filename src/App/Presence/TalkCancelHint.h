#pragma once

#include <QStringView>

/// The status line between the two taps that cancel a spoken turn.
constexpr QStringView talkCancelHint = u"Press Right ⌘ again to cancel";
