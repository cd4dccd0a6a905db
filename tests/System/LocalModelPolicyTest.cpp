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
    const struct { QString id; InstallPaths tools; RuntimeKind preferred; bool canLaunch; double memory; QString hint; } cases[] = {
        {u"seven"_s, llama, LlamaServer, true, 9, u"llama-server -m /seven --port 8080"_s},
        {u"LARGE"_s, {.ollama = u"/ollama"_s}, Ollama, false, 50, u"ollama serve + ollama run <tag>"_s},
        {u"elsewhere.GGUF"_s, llama, LlamaServer, false, 10, u"Pick a GGUF model on disk, then Launch"_s},
        {u"folder"_s, {.mlxOK = true}, MLXLM, true, 4, u"python -m mlx_lm.server --model /folder --port 8081"_s},
        {u"an-mlx"_s, {.vmlx = u"/vmlx"_s}, VMLX, false, 11, u"Pick Ternary / MLX model, then Launch"_s},
        {u"hub"_s, llama, LMStudio, false, 5, u"Install vmlx or convert to GGUF"_s},
        {u"tag:8b"_s, {.ollama = u"/ollama"_s}, Ollama, true, 6, u"ollama serve"_s},
        {u"qwen3.5:35b"_s, llama, LlamaServer, false, 11.2, u"Inspect model folder"_s},
    };
    for (const auto &[id, tools, preferred, canLaunch, memory, hint] : cases) {
        const Recommendation found = LocalModelPolicy::recommendation(id, onDisk, tools, {}, 7.7);
        EXPECT_EQ(found.launchHint, hint);
        EXPECT_TRUE(found.preferred == preferred && found.canLaunch == canLaunch) << id.toStdString();
        EXPECT_DOUBLE_EQ(found.estimatedRAMGB, memory);
        EXPECT_EQ(found.ramOK, memory <= 9) << id.toStdString();
    }
    EXPECT_FALSE(LocalModelPolicy::recommendation(u"large"_s, onDisk, {}, {}, 22).ramOK);
}

TEST(LocalModelPolicy, launchesTheSavedModelElseOneThatAServerTakes)
{
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"seven"_s, onDisk, 8), onDisk[1]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"my-HUB"_s, onDisk, 8), onDisk[3]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"other"_s, onDisk, 8), onDisk[2]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"other"_s, onDisk.mid(3), 8), onDisk[4]);
    EXPECT_EQ(LocalModelPolicy::modelToLaunch(u"other"_s, {onDisk[3]}, 8), std::nullopt);
}
