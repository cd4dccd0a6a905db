#include "System/LocalModelPolicy.h"

#include "Support.h"

using LocalModelDiskScanner::Model;
using namespace Qt::StringLiterals;
using Kind = Model::Kind;

static Model model(const QString &name, Kind kind, qint64 gigabytes)
{
    return {.id = u'/' + name, .displayName = name, .serverId = u'/' + name, .kind = kind, .path = u'/' + name, .sizeBytes = gigabytes << 30};
}

static const QList<Model> onDisk{model(u"seven-large"_s, Kind::GGUF, 40), model(u"seven"_s, Kind::GGUF, 7),
                                 model(u"folder"_s, Kind::MLX, 1), model(u"hub"_s, Kind::HuggingFace, 1),
                                 model(u"tag:8b"_s, Kind::Ollama, 0)};

TEST(LocalModelPolicy, recommendsARuntimeThatIsThere)
{
    using enum RuntimeKind;
    const InstallPaths llama{.llama = u"/llama"_s};
    const struct { QString id; InstallPaths tools; RuntimeKind preferred; double memory; } cases[] = {
        {u"seven"_s, llama, LlamaServer, 9},
        {u"LARGE"_s, {.ollama = u"/ollama"_s}, Ollama, 50},
        {u"elsewhere.GGUF"_s, llama, LlamaServer, 10},
        {u"folder"_s, {.mlxOK = true}, MLXLM, 4},
        {u"an-mlx"_s, {.vmlx = u"/vmlx"_s}, VMLX, 11},
        {u"hub"_s, llama, LMStudio, 5},
        {u"tag:8b"_s, {.ollama = u"/ollama"_s}, Ollama, 6},
        {u"qwen3.5:35b"_s, llama, LlamaServer, 11.2},
    };
    for (const auto &[id, tools, preferred, memory] : cases) {
        const Recommendation found = LocalModelPolicy::recommendation(id, onDisk, tools, 7.7);
        EXPECT_EQ(found.preferred, preferred) << id.toStdString();
        EXPECT_DOUBLE_EQ(found.estimatedRAMGB, memory);
        EXPECT_EQ(found.ramOK, memory <= 9) << id.toStdString();
    }
    EXPECT_FALSE(LocalModelPolicy::recommendation(u"large"_s, onDisk, {}, 22).ramOK);
}

TEST(LocalModelPolicy, launchesTheSavedModelElseOneThatAServerTakes)
{
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"seven"_s, onDisk, 8), onDisk[1]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"my-HUB"_s, onDisk, 8), onDisk[3]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"other"_s, onDisk, 8), onDisk[2]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"other"_s, onDisk.mid(3), 8), onDisk[4]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"other"_s, {onDisk[3]}, 8), std::nullopt);
}
