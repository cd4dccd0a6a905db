#pragma once

#include <QStringView>

/// The status line between the two taps that cancel a spoken turn, for `withHotkeys`.
constexpr QStringView talkCancelHint = u"Press {talk} again to cancel";
