#include "System/LocalModelDiskScanner.h"

#include "System/TestModels.h"

using namespace LocalModelDiskScanner;
using namespace Qt::StringLiterals;

namespace {

struct DiskScan : testing::Test
{
    TestPlatform platform;
    const QString home = platform.folders.home;

    QStringList labels(NonChat nonChat = NonChat::Excluded) const
    {
        QStringList labels;
        for (const Model &model : scan(home, nonChat))
            labels << model.chipLabel();
        return labels;
    }
};

} // namespace

TEST_F(DiskScan, listsLargeChatModelsOnceAndTheLargestFirst)
{
    putFile(platform, "models/gguf/Beta.gguf");
    putFile(platform, ".lmstudio/models/1/2/3/4/5/alpha.v1.GGUF");
    putFile(platform, "models/1/2/3/4/5/6/deep.gguf");
    putFile(platform, "models/.hidden/hidden.gguf");
    putFile(platform, "models/small.gguf", 50'000'000);
    putFile(platform, "models/Whisper-Large.gguf");
    putFile(platform, ".omlx/models/maker/folder/config.json", 2);
    putFile(platform, ".omlx/models/maker/folder/weights.npz", 1'610'612'736);
    putFile(platform, ".ollama/models/manifests/registry/library/embedding/8b", 9);
    putFile(platform, ".ollama/models/manifests/mirror/library/embedding/8b", 9);
    putFile(platform, ".ollama/models/manifests/registry/anna/own/latest", 9);
    QFile::link(home + "/models/gguf/Beta.gguf"_L1, home + "/models/link.gguf"_L1);
    QFile::link(home + "/models"_L1, home + "/models/gguf/circle"_L1);

    EXPECT_EQ(labels().join(u'|'), u"folder · 1.5G|alpha.v1 · 57M|Beta · 57M|anna/own:latest|embedding:8b"_s);
    EXPECT_TRUE(labels(NonChat::Included).contains(u"Whisper-Large · 57M"));
}

TEST_F(DiskScan, measuresAHubSnapshotByItsBlobs)
{
    const QString blob = putFile(platform, ".cache/huggingface/hub/models--Org--Name/blobs/1", 90'000'000);
    const QString snapshot = putFile(platform, ".cache/huggingface/hub/models--Org--Name/snapshots/a/README", 1).chopped(7);
    QFile::link(blob, snapshot + "/model.safetensors"_L1);

    const QList<Model> expected{
        {snapshot, u"Name"_s, snapshot, Model::Kind::HuggingFace, snapshot, 90'000'001, u"hf-hub"_s},
        {u"hf:Org/Name"_s, u"Org/Name (hub id)"_s, u"Org/Name"_s, Model::Kind::MLX, snapshot, 90'000'001, u"hf-id"_s}};
    EXPECT_EQ(scan(home), expected);
}
