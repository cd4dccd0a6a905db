#include "Agent/Digest/LongOutputDigestPipeline.h"

#include "Agent/Digest/LongOutputDigest.h"
#include "Settings/ToolSettings.h"

using namespace Qt::StringLiterals;

DigestPresentation LongOutputDigestPipeline::present(const QString &rawReply, Options options)
{
    using namespace BrillhavenSettings;
    const QString reply = rawReply.trimmed();
    DigestPresentation shown{.display = reply, .fullRaw = reply};
    const OutputDigest digest = LongOutputDigest::build(reply, digestWordThreshold(), digestCharThreshold());
    if (digest.isLong)
        shown.digest = digest;
    if (!digest.hasEntries() || !autoDigestEnabled() || options.skipDigest || options.forceFull)
        return shown;

    if (digestReadMode() == DigestReadMode::FullFirst)
        shown.display = reply + "\n\n---\n"_L1 + digest.displayMarkdown();
    else
        shown.display = digest.displayMarkdown()
            + u"\n\n---\n### Full answer (collapsed by default — ask “show full details”)\n\n"_s + reply;
    shown.spoken = digest.spokenWalkthrough();
    shown.didAutoDigest = true;
    return shown;
}
