#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

namespace T3SessionFocus {

/// Stand-in: no thread of T3 Code can be selected.
inline QCoro::Task<QString> focus(AgentSession)
{
    co_return QStringLiteral("FAILED: T3 Code threads can't be focused yet.");
}

} // namespace T3SessionFocus
