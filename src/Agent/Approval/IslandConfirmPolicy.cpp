#include "Agent/Approval/IslandConfirmPolicy.h"

using namespace Qt::StringLiterals;

QString IslandConfirmPolicy::statusLine(const QString &detail, const QString &reason, std::chrono::seconds remaining)
{
    const QString line = (detail.isEmpty() ? reason : detail) + u" · stays until you choose"_s;
    return remaining.count() < 1 ? line : line + u" · %1s"_s.arg(remaining.count());
}
