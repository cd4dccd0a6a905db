#include "Quota/ClaudeCLIUsage.h"

#include "Platform/Paths.h"

using namespace Qt::StringLiterals;

bool ClaudeCLIUsage::isProbeWorkspace(const QString &path, const QString &home)
{
    return Paths::standardized(path, home) == home + "/.brillhaven/claude-usage-probe"_L1;
}
