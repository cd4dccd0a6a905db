#pragma once

#include "Language/TurnAnswer.h"

#include <QCoroTask>

/// Looks at the machine afresh, and tells the user what it is.
[[nodiscard]] QCoro::Task<TurnAnswer> refreshAndRememberHostHardware();
