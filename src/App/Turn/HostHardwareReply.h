#pragma once

#include <QCoroTask>
#include <QString>

/// Looks at the machine afresh, and tells the user what it is.
[[nodiscard]] QCoro::Task<QString> refreshAndRememberHostHardware();
