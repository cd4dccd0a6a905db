#pragma once

#include <QString>

#include <optional>

namespace KeptCopy {

struct Copy
{
    QString path = {}; ///< empty if none was needed
    bool isNew = false; ///< else it lay there before, perhaps as the user's own
};

/// Puts a copy beside a file that is about to be replaced, unless git has it as it is now. None if it failed. Waits for the
/// disk and for git.
std::optional<Copy> make(const QString &path, const QByteArray &newContent);

} // namespace KeptCopy
