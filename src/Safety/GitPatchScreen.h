#pragma once

#include <QString>

/// Git prints files that the command never named.
namespace GitPatchScreen {

/// Git's output, with one line in place of the changes of each secret file.
QString withoutSecrets(const QString &output, const QString &workTree);

/// Git complains about a file that it can't parse by quoting it, and a repository's settings can name any file. So
/// only the complaints that are known to quote none are kept.
QString harmlessComplaints(const QString &errors);

} // namespace GitPatchScreen
