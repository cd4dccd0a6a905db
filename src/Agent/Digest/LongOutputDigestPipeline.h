#pragma once

#include "Agent/Digest/OutputDigest.h"

struct DigestPresentation
{
    QString display;
    QString spoken; ///< only with `didAutoDigest`
    std::optional<OutputDigest> digest; ///< of every long reply, also one that is shown whole
    QString fullRaw;
    bool didAutoDigest = false;

    bool operator==(const DigestPresentation &) const = default;
};

/// How a reply is shown and spoken, by the digest settings of the moment.
namespace LongOutputDigestPipeline {

struct Options
{
    bool skipDigest = false;
    bool forceFull = false;
};

DigestPresentation present(const QString &rawReply, Options options = {});

} // namespace LongOutputDigestPipeline
