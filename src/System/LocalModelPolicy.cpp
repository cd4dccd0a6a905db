/*
 * Finds the model that a name means, picks a runtime for it and judges whether memory suffices.
 * `recommendation` falls back to a model guessed from the name, so it has an answer even for an
 * empty list; `modelToLaunch` returns only models from the list, or none. Both search by rules in
 * order of preference and share one estimate of memory.
 */
#include "System/LocalModelPolicy.h"

#include <functional>

using LocalModelDiskScanner::Model;
using namespace Qt::StringLiterals;
using enum RuntimeKind;
using Kind = Model::Kind;

namespace {

using Rule = std::function<bool(const Model &)>;

/// The first model that fits the first rule, else the first that fits the second rule, and so on.
std::optional<Model> firstByRules(const QList<Model> &models, std::initializer_list<Rule> rules)
{
    // The rules form the outer loop, so the last model in the list wins over the first if it fits
    // an earlier rule. Within one rule the order of the list decides.
    for (const Rule &rule : rules) {
        if (const auto found = std::ranges::find_if(models, rule); found != models.end())
            return *found;
    }
    return std::nullopt;
}

bool resembles(const Model &model, const QString &name)
{
    // An empty display name is ruled out first, because every text contains the empty one.
    return !model.displayName.isEmpty()
        && (name.contains(model.displayName, Qt::CaseInsensitive)
            || model.displayName.contains(name, Qt::CaseInsensitive));
}

/// For a model that isn't on the disk: its kind as its name tells it, and 8 GB as its size.
Model guessed(const QString &id)
{
    // The shift is done in 64 bits, as the result doesn't fit an `int`. A name with neither word
    // below keeps the kind `Other`; one with both counts as GGUF.
    Model model{.displayName = id, .sizeBytes = qint64(8) << 30};
    if (id.contains("gguf"_L1, Qt::CaseInsensitive))
        model.kind = Kind::GGUF;
    else if (id.contains("mlx"_L1, Qt::CaseInsensitive))
        model.kind = Kind::MLX;
    return model;
}

// Adds a share of the size, but at least a fixed amount, which matters for small models: 4 GB of
// GGUF need max(5, 6) = 6, and 16 GB need max(20, 18) = 20. An Ollama model of unknown size 0 gets
// 6.
double estimatedRAMGB(const Model &model)
{
    const double size = double(model.sizeBytes) / (1 << 30);
    switch (model.kind) {
    case Kind::GGUF: return std::max(1.25 * size, size + 2);
    case Kind::MLX: return std::max(1.35 * size, size + 3);
    case Kind::HuggingFace: return std::max(1.5 * size, size + 4);
    case Kind::Ollama: return std::max(1.25 * size, 6.0);
    case Kind::Other: break;
    }
    return std::max(1.4 * size, 8.0);
}

bool isMemoryEnough(double estimate, double freeRAMGB)
{
    // Allows a shortfall of 15 percent: an estimate of 10 GB passes with 8.5 GB free.
    return freeRAMGB >= 0.85 * estimate;
}

struct Decision
{
    RuntimeKind preferred;
    QString reason;
};

// An empty path means that the tool isn't there. The first tool present in the order of preference
// wins. If none is, a runtime is named all the same, and the reason tells what the model needs.
Decision decide(const Model &model, const InstallPaths &tools)
{
    const bool hasLlama = !tools.llama.isEmpty(), hasVMLX = !tools.vmlx.isEmpty();
    switch (model.kind) {
    case Kind::GGUF:
        if (hasLlama)
            return {LlamaServer, u"GGUF weights → llama-server."_s};
        if (!tools.ollama.isEmpty())
            return {Ollama, u"GGUF → Ollama (create/modelfile or pull)."_s};
        return {LlamaServer, u"GGUF needs llama-server or Ollama/LM Studio."_s};
    case Kind::MLX:
        if (hasVMLX)
            return {VMLX, u"MLX weights → vmlx serve."_s};
        if (tools.mlxOK)
            return {MLXLM, u"MLX weights → mlx_lm.server."_s};
        return {VMLX, u"MLX model needs vmlx (or mlx-lm)."_s};
    case Kind::HuggingFace:
        if (hasVMLX && !model.path.isEmpty())
            return {VMLX, u"HF safetensors folder → try vmlx serve."_s};
        if (hasLlama && model.path.endsWith(".gguf"_L1))
            return {LlamaServer, u"Use llama-server if GGUF."_s};
        return {LMStudio, u"Full HF safetensors usually need vmlx / LM Studio."_s};
    case Kind::Ollama: return {Ollama, u"Ollama tag on disk."_s};
    case Kind::Other: break;
    }
    return {LlamaServer, u"Unknown layout — try llama-server if GGUF."_s};
}

} // namespace

// Compares whole names, with case. The looser comparison is in `resembles`.
bool LocalModelPolicy::isNamed(const Model &model, const QString &name)
{
    return model.serverId == name || model.path == name || model.displayName == name;
}

Recommendation LocalModelPolicy::recommendation(const QString &id, const QList<Model> &models,
                                                const InstallPaths &tools, double freeRAMGB)
{
    const Rule isExact = [&id](const Model &model) { return isNamed(model, id) || model.id == id; };
    const Rule isLoose = [&id](const Model &model) {
        // The end of the path lets an id such as "org/name" find a folder that ends in these two
        // parts.
        return resembles(model, id) || (!model.displayName.isEmpty() && model.path.endsWith(id));
    };
    // Any exact match goes before a loose one, wherever they stand in the list.
    const Model model = firstByRules(models, {isExact, isLoose}).value_or(guessed(id));
    const Decision decision = decide(model, tools);
    const double estimate = estimatedRAMGB(model);
    return {.modelName = model.displayName,
            .preferred = decision.preferred,
            .reason = decision.reason,
            .estimatedRAMGB = estimate,
            .freeRAMGB = freeRAMGB,
            .ramOK = isMemoryEnough(estimate, freeRAMGB)};
}

std::optional<Model> LocalModelPolicy::modelToLaunch(const QString &saved, const QList<Model> &models, double freeRAMGB)
{
    // The inner lambda copies the kind and the free memory, since it is called after `fits` has
    // returned.
    const auto fits = [freeRAMGB](Kind kind) {
        return
            [=](const Model &model) { return model.kind == kind && isMemoryEnough(estimatedRAMGB(model), freeRAMGB); };
    };
    // The saved name goes first, even if memory is short for that model. Then come MLX, GGUF and
    // Ollama models that fit, and last the same kinds without regard to memory. With 9 GB free, an
    // MLX model of 8 GB (estimate 11, so 9.35 needed) yields to a GGUF of 8 GB (estimate 10, so
    // 8.5 needed). Other kinds are found by name only.
    return firstByRules(models,
                        {[&saved](const Model &model) { return isNamed(model, saved); },
                         [&saved](const Model &model) { return resembles(model, saved); }, fits(Kind::MLX),
                         fits(Kind::GGUF), fits(Kind::Ollama),
                         [](const Model &model) { return model.kind == Kind::MLX; },
                         [](const Model &model) { return model.kind == Kind::GGUF; },
                         [](const Model &model) { return model.kind == Kind::Ollama; }});
}
