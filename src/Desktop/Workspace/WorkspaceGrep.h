#pragma once

#include "Desktop/MacActionResult.h"
#include "Desktop/Workspace/ToolDeadline.h"

#include <QString>

namespace WorkspaceGrep {

struct Request
{
    QString pattern;
    QString root; ///< a resolved path that is not denied
    QString glob; ///< of names in any folder, or of the ends of paths; without wildcards, a piece of one
    Qt::CaseSensitivity letterCase = Qt::CaseInsensitive;
    qsizetype maxMatches = 40;
    QString workspace; ///< left out of the hits' paths if the root lies in it
};

/// Secret files, and whatever a link would add from outside the root, are passed over.
MacActionResult run(const Request &request, const ToolDeadline &deadline);

} // namespace WorkspaceGrep
