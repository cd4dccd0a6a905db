#pragma once

#include <QString>

/// "git diff" and "git log -p" print files that the command never named.
namespace GitPatchScreen {

/// Git's output, with one line in place of the changes of each secret file.
QString withoutSecrets(const QString &output, const QString &workTree);

} // namespace GitPatchScreen
