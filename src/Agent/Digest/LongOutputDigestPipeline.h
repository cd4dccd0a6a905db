#pragma once

#include "Agent/Digest/OutputDigest.h"
#include "Language/TurnAnswer.h"

struct DigestPresentation
{
    TurnAnswer answer;
    std::optional<OutputDigest> digest; ///< of every long reply, also one that is shown whole

    bool operator==(const DigestPresentation &) const = default;
};

/// How a reply is shown and spoken, by the digest settings of the moment.
namespace LongOutputDigestPipeline {

struct Options
{
    bool skipDigest = false;
    bool forceFull = false;
    bool isBeingRead = false; ///< what came above the reply's words now would push them away
};

DigestPresentation present(const TurnAnswer &answer, Options options = {});

} // namespace LongOutputDigestPipeline
