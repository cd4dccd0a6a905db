/*
 * Adds a reply's digest above or below it and makes the short walkthrough its spoken text. A reply
 * without digest entries, or one whose digest is switched off or skipped, passes unchanged.
 */
#include "Agent/Digest/LongOutputDigestPipeline.h"

#include "Agent/Digest/LongOutputDigest.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;

TurnAnswer LongOutputDigestPipeline::present(TurnAnswer answer, Options options)
{
    using namespace BrillhavenSettings;
    const OutputDigest digest = LongOutputDigest::build(answer.display, digestWordThreshold(), digestCharThreshold());
    if (!digest.hasEntries() || !autoDigestEnabled() || options.skipDigest || options.forceFull)
        return answer;

    // The digest goes ahead of what `below` already holds.
    if (options.isBeingRead || digestReadMode() == DigestReadMode::FullFirst)
        answer.below = QString("---\n"_L1 + digest.sections() + "\n\n"_L1 + answer.below).trimmed();
    else
        answer.above = digest.sections() + "\n\n---\n### Full answer"_L1;
    answer.spoken = digest.spokenWalkthrough();
    return answer;
}
