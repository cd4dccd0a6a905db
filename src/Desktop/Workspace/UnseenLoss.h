#pragma once

#include <QString>

/// Whoever writes a file anew without having been shown its keys and passwords may put "CHANGE_ME" in their place. So he
/// is told first, and means it if he does the same again.
namespace UnseenLoss {

/// Empty if nothing is lost, or if he was told.
QString warning(const QString &place, const QString &content, const QString &old);
/// It is written, and whoever does it once more is told again.
void forget(const QString &place);

} // namespace UnseenLoss
