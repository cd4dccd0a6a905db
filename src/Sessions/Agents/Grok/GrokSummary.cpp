/*
 * Reads one session's JSON summary, falling back to a second key for the title and the hidden
 * flag.
 */
#include "Sessions/Agents/Grok/GrokSummary.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;

GrokSummary GrokSummary::read(const QString &path)
{
    const QJsonValue summary = Transcripts::readJson(path);
    // The fallbacks apply only when a key is missing or of another type.
    return {.model = Paths::lastComponent(summary["current_model_id"_L1].toString()),
            .cwd = summary["info"_L1]["cwd"_L1].toString(),
            .title = summary["generated_title"_L1].toString(summary["session_summary"_L1].toString()).trimmed(),
            .isHidden = summary["hidden"_L1].toBool(summary["session_kind"_L1].toString().startsWith("subagent"_L1))};
}
