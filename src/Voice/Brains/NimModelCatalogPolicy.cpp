/*
 * Turns a server's model list into a short choice for the user, with readable labels.
 * `parseModelIds` reads the list, and `popularModels` matches the preferred models and presets
 * against it, drops unusable ones and cuts the result to a limit. Matching ignores the publisher
 * before the "/" and allows for added sizes or dates, so a preferred model is found under a longer
 * name. Nothing is stored between calls.
 */
#include "Voice/Brains/NimModelCatalogPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

// The order counts: it is the order in which models are offered, and the first entry that matches
// gives the label.
static constexpr struct
{
    QStringView label;
    QStringView id;
} preferredModels[] = {
    {u"Llama 3.1 8B (fast)", u"meta/llama-3.1-8b-instruct"},
    {u"Mistral Nemotron", u"mistralai/mistral-nemotron"},
    {u"MiniMax M3", u"minimaxai/minimax-m3"},
    {u"Nemotron Super 49B", u"nvidia/llama-3.3-nemotron-super-49b-v1"},
    {u"GLM 5", u"z-ai/glm5"},
    {u"Kimi K2", u"moonshotai/kimi-k2.6"},
    {u"Mistral Large 3", u"mistralai/mistral-large-3"},
    {u"Nemotron Lightning", u"nvidia/nemotron-3.5-lightning"},
    {u"DeepSeek R1", u"deepseek-ai/deepseek-r1"},
};

static QString shortName(const QString &model)
{
    return model.section(u'/', -1);
}

/// Whether only a size or date was added to the name, as in "mistral-large-3-675b-instruct-2512". A longer word is
/// another model.
static bool isVariantOf(const QString &model, const QString &wanted)
{
    const QString name = shortName(model);
    const QString stem = shortName(wanted);
    // The sizes are compared first, since a name equal to the stem has no character after it to
    // look at.
    return name.startsWith(stem, Qt::CaseInsensitive) && (name.size() == stem.size() || !name[stem.size()].isLetter());
}

/// The variant with the least added; empty if there is none.
static QString bestMatch(const QString &wanted, const QStringList &available)
{
    if (available.contains(wanted))
        return wanted;
    QString best;
    for (const QString &model : available) {
        // Only a strictly shorter name replaces the best so far, so of two equally long variants
        // the one listed first wins.
        if (isVariantOf(model, wanted) && (best.isEmpty() || shortName(model).size() < shortName(best).size()))
            best = model;
    }
    return best;
}

QStringList NimModelCatalogPolicy::parseModelIds(const QByteArray &body)
{
    // Reads two shapes: objects with an "id" under "data", or with a "name" under "models". Any
    // other body gives an empty list, and entries without a name are dropped below.
    const QJsonValue root = Json::parse(body);
    const bool hasData = root["data"_L1].isArray();
    QStringList models;
    for (const QJsonValue entry : root[hasData ? "data"_L1 : "models"_L1].toArray())
        models << entry[hasData ? "id"_L1 : "name"_L1].toString().trimmed();
    models.removeAll(QString());
    models.removeDuplicates();
    return models;
}

bool NimModelCatalogPolicy::isForSearchOnly(const QString &model)
{
    // Short names such as "e5" count only at the start of a part and before "-" or "_":
    // "baai/bge-m3" matches, "some-bge3" does not.
    static const Expression names(uR"((?i)embed|rerank|minilm|(?:^|[/_-])(?:bge|gte|e5|labse|paraphrase)[_-])");
    return model.contains(names);
}

bool NimModelCatalogPolicy::isExcludedFromSelection(const QString &model)
{
    return isForSearchOnly(model) || Text::containsAny(model.toLower(), {u"llama-3.3-70b", u"llama3.3-70b"});
}

QStringList NimModelCatalogPolicy::popularModels(const QStringList &available, const QStringList &presets,
                                                 const QString &current, qsizetype limit)
{
    QStringList models;
    for (const auto &preferred : preferredModels) {
        // An empty `available` means that the server's list isn't known, so the wanted names are
        // offered unchecked. Otherwise a model without a match adds an empty string, which is
        // removed below.
        models << (available.isEmpty() ? preferred.id.toString() : bestMatch(preferred.id.toString(), available));
    }
    for (const QString &preset : presets)
        models << (available.isEmpty() ? preset : bestMatch(preset, available));

    const auto isUnusable = [](const QString &model) { return model.isEmpty() || isExcludedFromSelection(model); };
    models.removeIf(isUnusable);
    if (models.isEmpty() || available.size() <= limit) // the user's own server has models of its own
        models += available;
    // Needed a second time, because the server's own list may have brought in unusable models.
    // Duplicates go before the cut, so they take no places.
    models.removeIf(isUnusable);
    models.removeDuplicates();
    const bool isOffered = available.isEmpty() || available.contains(current);
    // The current model moves to the front only if the cut would lose it: with a limit of 10, one
    // in twelfth place becomes first and the former tenth drops out. One that the server no longer
    // offers isn't added.
    if (isOffered && !isUnusable(current) && !models.mid(0, limit).contains(current))
        models.prepend(current);
    return models.mid(0, limit);
}

QString NimModelCatalogPolicy::displayLabel(const QString &model)
{
    for (const auto &[label, id] : preferredModels) {
        // For example, "meta/llama-3.1-8b-instruct" is shown as "Llama 3.1 8B (fast) ·
        // llama-3.1-8b-instruct". The exact name stays visible, as several variants can share a
        // label.
        if (isVariantOf(model, id.toString()))
            return u"%1 · %2"_s.arg(label, shortName(model));
    }
    return shortName(model);
}
