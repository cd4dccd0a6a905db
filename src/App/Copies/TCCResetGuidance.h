#pragma once

#include <QString>

/// How to free permissions that are bound to an old copy. The user runs the commands, never the program.
namespace TCCResetGuidance {

QString resetCommands();
QString stuckAfterUpdateBlurb();

} // namespace TCCResetGuidance
