/*
 * Renders a digest as Markdown or as a line to be spoken, and takes it to JSON and back. The two
 * Markdown forms share one body.
 */
#include "Agent/Digest/OutputDigest.h"

#include "Platform/Json.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString OutputDigest::sections() const
{
    // An empty summary would leave a lone dash, so ask `hasEntries` first.
    return u"# Digest\n\n## Key points\n- "_s + summary.join("\n- "_L1);
}

QString OutputDigest::displayMarkdown() const
{
    return sections() + u"\n\n_Say “show full details” or “read full details” for the complete answer._"_s;
}

static QString clip(const QString &entry, qsizetype most)
{
    // Ticks are not for speaking, and closing dots would double the ones that `spokenWalkthrough`
    // puts between the parts.
    QString text = QString(entry).remove(u'`').trimmed();
    while (text.endsWith(u'.'))
        text = text.chopped(1).trimmed();
    return Text::isLongerThan(text, most) ? Text::first(text, most - 1).trimmed() + u'…' : text;
}

QString OutputDigest::spokenWalkthrough() const
{
    QStringList parts;
    // `value` gives an empty string for an empty list, where an index would be out of range.
    if (!summary.value(0).isEmpty())
        parts << clip(summary[0], 100);
    if (summary.size() > 1)
        parts << clip(summary[1], 80);
    if (parts.isEmpty())
        return u"Here's a short take. Ask me to expand if you want everything."_s;
    return parts.join(". "_L1) + ". Say expand for full details."_L1;
}

std::optional<OutputDigest> OutputDigest::fromJson(const QJsonObject &object)
{
    OutputDigest digest;
    // If reading fails, the half-filled digest is dropped.
    if (!Json::read(object, "summary"_L1, digest.summary, "wordCount"_L1, digest.wordCount, "charCount"_L1,
                    digest.charCount, "isLong"_L1, digest.isLong, "createdAt"_L1, digest.createdAt))
        return {};
    return digest;
}

QJsonObject OutputDigest::toJson() const
{
    // The keys must match those in `fromJson`.
    return {{"summary"_L1, Json::from(summary)},
            {"wordCount"_L1, wordCount},
            {"charCount"_L1, charCount},
            {"isLong"_L1, isLong},
            {"createdAt"_L1, Json::from(createdAt)}};
}
