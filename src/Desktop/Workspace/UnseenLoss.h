#pragma once

#include <QStringList>

/// Whoever writes a file anew without having been shown its keys and passwords may put "CHANGE_ME" in their place. So he
/// is told first. If he does the very same again, the user is asked.
namespace UnseenLoss {

/// Of the file that is to be replaced, as far as it is searched.
QString oldText(const QString &place);
/// The first places of keys and passwords there that the new content lacks.
QStringList of(const QString &place, const QString &content);
/// Empty if nothing is lost, or if he was told of this very content.
QString warning(const QString &place, const QString &content);

} // namespace UnseenLoss
