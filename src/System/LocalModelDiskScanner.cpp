/*
 * Searches known places below a home folder for models and returns them as one list. There are
 * three searches, for GGUF files, for MLX and hub folders, and for Ollama manifests; each has its
 * own `Findings`, which drops what that search has met before. `scan` joins the first two, removes
 * what doesn't look like a chat model, adds the Ollama tags and sorts the whole by size.
 */
#include "System/LocalModelDiskScanner.h"

#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "System/FolderWalk.h"

#include <QDateTime>
#include <QDir>
#include <QSet>

#include <list>

using LocalModelDiskScanner::Model;
using namespace Qt::StringLiterals;
using Kind = Model::Kind;

namespace {

// One byte above the round number, as the tests use `>=`: a file of exactly 50,000,000 bytes is
// left out, and so is a folder of exactly 80,000,000.
constexpr qint64 smallestFile = 50'000'001;
constexpr qint64 smallestFolder = 80'000'001;

// Looks for the words anywhere in the name, so "DistilBERT-base" is excluded by "bert-". The name
// is put in lower case first, hence the words must be in lower case too.
bool shouldExclude(const QString &name)
{
    return Text::containsAny(name.toLower(),
                             {u"whisper", u"moshika", u"moshi", u"musetalk", u"dwpose", u"parakeet", u"vae", u"sd-",
                              u"stable-diffusion", u"controlnet", u"onnx", u"clip-vit", u"bert-", u"t5-", u"embedding",
                              u"yzd-v", u"tmelyralab"});
}

QStringList searchRoots(const QString &home)
{
    return {home + "/models"_L1, home + "/Models"_L1, home + "/.cache/huggingface/hub"_L1,
            home + "/.lmstudio/models"_L1, home + "/.cache/lm-studio/models"_L1};
}

bool hasSafetensors(const QString &folder)
{
    // Any name that contains the word counts, even an index such as
    // "model.safetensors.index.json".
    return !FolderWalk::names(folder).filter(u"safetensors"_s).isEmpty();
}

// The folder itself must hold both `config.json` and weights; weights in a folder below it don't
// count.
bool isMLXModelDir(const QString &folder)
{
    if (!QFileInfo::exists(folder + "/config.json"_L1))
        return false;
    return std::ranges::any_of(FolderWalk::names(folder), [](const QString &name) {
        return name.contains("safetensors"_L1) || name.endsWith(".npz"_L1);
    });
}

enum class Links { Ignored, Measured };

// Adds up visible files among the first 4000 entries, so a larger folder gets a partial sum. For a
// measured link, the size is that of the file it leads to. A folder that can't be read gives 0 and
// so falls below the smallest size.
qint64 directorySize(const QString &folder, Links links)
{
    qint64 sum = 0;
    FolderWalk::visit(folder, {.entries = 4000}, [&](const QFileInfo &entry) {
        if (entry.isFile() && (links == Links::Measured || !entry.isSymLink()))
            sum += entry.size();
    });
    return sum;
}

/// What one kind of search has found, and which places it has seen already.
struct Findings
{
    QList<Model> models;
    QSet<QString> seen;

    // Asking also records the key: a second question about the same key gets false. So a folder
    // that turned out too small is not measured again.
    bool isNew(const QString &key)
    {
        const bool wasSeen = seen.contains(key);
        seen.insert(key);
        return !wasSeen;
    }

    void addFolder(const QString &folder, const QString &source)
    {
        if (!isNew(folder))
            return;
        if (const qint64 size = directorySize(folder, Links::Ignored); size >= smallestFolder)
            models.append({folder, Paths::lastComponent(folder), folder, Kind::MLX, folder, size, source});
    }
};

QList<Model> discoverGGUF(const QString &home)
{
    Findings found;
    // `models/gguf` also lies below `models`, but as a root it gets its own budget of entries and
    // is searched one level deeper. Files met by both walks are added once.
    for (const QString &root : searchRoots(home) + QStringList{home + "/models/gguf"_L1}) {
        FolderWalk::visit(root, {.entries = 8000, .depth = 6}, [&](const QFileInfo &file) {
            const QString path = file.filePath();
            // The suffix is tested first, so other files don't fill `seen`. The display name loses
            // only the last suffix: "a-3.2.Q4.gguf" becomes "a-3.2.Q4".
            if (file.suffix().toLower() == "gguf"_L1 && found.isNew(path) && !file.isSymLink()
                && file.size() >= smallestFile)
                found.models.append({path, file.completeBaseName(), path, Kind::GGUF, path, file.size(), root});
        });
    }
    return found.models;
}

// Each `config.json` marks its folder as a candidate. As that file may have depth 5 at most, a
// model folder can lie up to four levels below the root.
void scanMLXTree(const QString &root, Findings &found)
{
    FolderWalk::visit(root, {.entries = 6000, .depth = 5}, [&](const QFileInfo &file) {
        if (file.fileName() != "config.json"_L1)
            return;
        const QString folder = file.path();
        // Folders in a cache are passed over here. The hub in the user's cache has its own layout
        // and is left to `scanHFHub`.
        if (!Text::containsAny(folder, {u"/blobs", u"/.cache"}) && isMLXModelDir(folder)
            && !shouldExclude(Paths::lastComponent(folder)))
            found.addFolder(folder, root);
    });
}

// Newest means last modified. Without snapshots the path is empty, and the caller skips the
// repository.
QString newestSnapshot(const QString &repository)
{
    QFileInfoList snapshots;
    for (const QString &name : FolderWalk::names(repository + "/snapshots"_L1))
        snapshots.append(QFileInfo(repository + "/snapshots/"_L1 + name));
    const auto newest = std::ranges::max_element(snapshots, std::less(),
                                                 [](const QFileInfo &snapshot) { return snapshot.lastModified(); });
    return newest == snapshots.end() ? QString() : newest->filePath();
}

void scanHFHub(const QString &hub, Findings &found)
{
    for (const QString &name : FolderWalk::names(hub)) {
        if (!name.startsWith("models--"_L1) || shouldExclude(name))
            continue;
        const QString snapshot = newestSnapshot(hub + u'/' + name);
        if (snapshot.isEmpty())
            continue;
        const bool isMLX = isMLXModelDir(snapshot);
        // Safetensors without a `config.json` are enough here, unlike in the other folders.
        // `isNew` comes last, so only snapshots that qualify are recorded.
        if (!(isMLX || hasSafetensors(snapshot)) || !found.isNew(snapshot))
            continue;
        // A snapshot's files are links into the hub's store of blobs.
        const qint64 size = directorySize(snapshot, Links::Measured);
        if (size < smallestFolder)
            continue;

        // "models--org--name-4bit" becomes "org/name-4bit", and its display name "name-4bit".
        const QString repository = QString(name).remove("models--"_L1).replace("--"_L1, "/"_L1);
        // `HuggingFace` remains for a snapshot that lacks `config.json` and has no "mlx" in its
        // name.
        const Kind kind = isMLX || name.contains("mlx"_L1, Qt::CaseInsensitive) ? Kind::MLX : Kind::HuggingFace;
        found.models.append({snapshot, Paths::lastComponent(repository), snapshot, kind, snapshot, size, u"hf-hub"_s});
        // One snapshot gives two models, one served by its path and one by its hub id. If both
        // hubs hold the repository, the second adds its folder but not the id again.
        if (const QString id = "hf:"_L1 + repository; found.isNew(id))
            found.models.append({id, repository + " (hub id)"_L1, repository, Kind::MLX, snapshot, size, u"hf-id"_s});
    }
}

QList<Model> discoverMLX(const QString &home)
{
    Findings found;
    const QString models = home + "/models"_L1;
    QStringList candidates{models};
    for (const QString &name : QDir(models).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Unsorted))
        candidates << models + u'/' + name;
    // Runs before the tree walks, which meet many of the same folders: the first find stays and
    // decides the `source`.
    for (const QString &folder : candidates) {
        if (isMLXModelDir(folder))
            found.addFolder(folder, u"vmlx-scan"_s);
    }

    for (const QString &root : searchRoots(home) + QStringList{home + "/.omlx/models"_L1, models + "/huggingface"_L1})
        scanMLXTree(root, found);
    scanHFHub(models + "/huggingface/hub"_L1, found);
    scanHFHub(home + "/.cache/huggingface/hub"_L1, found);
    return found.models;
}

QList<Model> discoverOllama(const QString &home)
{
    Findings found;
    const QString manifests = home + "/.ollama/models/manifests"_L1;
    FolderWalk::visit(manifests, {.includesHidden = true}, [&](const QFileInfo &file) {
        // registry/namespace/model/tag
        QStringList parts = file.filePath().sliced(manifests.size()).split(u'/', Qt::SkipEmptyParts);
        // The model and the tag are taken off the end below, so at least two parts must be there.
        if (file.isDir() || parts.size() < 2)
            return;
        const QString version = parts.takeLast();
        QString tag = parts.takeLast() + u':' + version;
        // "library" is Ollama's default namespace and is left out of the name.
        // "registry/library/model/8b" gives "model:8b", but "registry/team/model/8b" gives
        // "team/model:8b".
        if (parts.size() >= 2 && parts.last() != "library"_L1)
            tag.prepend(parts.last() + u'/');
        // The size stays 0, as the manifest isn't opened. Such a model has no size in its label
        // and ends up behind those with a known size.
        if (found.isNew(tag))
            found.models.append(
                {"ollama:"_L1 + tag, tag, tag, Kind::Ollama, file.filePath(), 0, u"ollama manifests"_s});
    });
    return found.models;
}

} // namespace

// Counts in powers of two: 1,610,612,736 bytes give "1.5G", and 80,000,001 give "76M". An unknown
// size of 0 gives no text.
QString Model::sizeLabel() const
{
    constexpr double megabyte = 1 << 20;
    constexpr double gigabyte = 1 << 30;
    const auto size = double(sizeBytes);
    if (size >= gigabyte)
        return QString::asprintf("%.1fG", size / gigabyte);
    if (size >= megabyte)
        return QString::asprintf("%.0fM", size / megabyte);
    return sizeBytes > 0 ? u"<1M"_s : QString();
}

QString Model::chipLabel() const
{
    return sizeBytes > 0 ? displayName + u" · "_s + sizeLabel() : displayName;
}

QList<Model> LocalModelDiskScanner::scan(const QString &home, NonChat nonChat)
{
    QList<Model> models = discoverGGUF(home) + discoverMLX(home);
    // Must precede the adding of the Ollama tags, which are kept whatever their names are.
    if (nonChat == NonChat::Excluded)
        models.removeIf([](const Model &model) { return shouldExclude(model.displayName); });
    models += discoverOllama(home);

    std::list<Model> sorted(models.begin(), models.end()); // its sort is stable
    sorted.sort([](const Model &a, const Model &b) {
        if (a.sizeBytes != b.sizeBytes)
            return a.sizeBytes > b.sizeBytes;
        // Decides between equal sizes, thus also the order of all Ollama tags, whose size is 0.
        // Case doesn't matter.
        return QString::localeAwareCompare(a.displayName.toCaseFolded(), b.displayName.toCaseFolded()) < 0;
    });
    return {sorted.begin(), sorted.end()};
}
