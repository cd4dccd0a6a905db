#pragma once

#include "Language/TurnAnswer.h"

/// How a reply is shown and spoken, by the digest settings of the moment.
namespace LongOutputDigestPipeline {

struct Options
{
    bool skipDigest = false;
    bool forceFull = false;
    bool isBeingRead = false; ///< what came above the reply's words now would push them away
};

TurnAnswer present(TurnAnswer answer, Options options = {});

} // namespace LongOutputDigestPipeline
