#include "Agent/Digest/LongOutputDigestPipeline.h"

#include "Agent/Digest/LongOutputDigest.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;

DigestPresentation LongOutputDigestPipeline::present(const TurnAnswer &answer, Options options)
{
    using namespace BrillhavenSettings;
    DigestPresentation shown{.answer = answer};
    const OutputDigest digest = LongOutputDigest::build(answer.display, digestWordThreshold(), digestCharThreshold());
    if (digest.isLong)
        shown.digest = digest;
    if (!digest.hasEntries() || !autoDigestEnabled() || options.skipDigest || options.forceFull)
        return shown;

    if (options.isBeingRead || digestReadMode() == DigestReadMode::FullFirst)
        shown.answer.below = QString("---\n"_L1 + digest.sections() + "\n\n"_L1 + answer.below).trimmed();
    else
        shown.answer.above = digest.sections() + "\n\n---\n### Full answer"_L1;
    shown.answer.spoken = digest.spokenWalkthrough();
    return shown;
}
