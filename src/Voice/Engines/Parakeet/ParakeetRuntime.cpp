/*
 * Finds the Python program, the worker script and the models on disk. Nothing is remembered
 * between calls, so a finished download or a deleted folder shows at the next look. A model counts
 * if it lies in the engine's own folder or in a Hugging Face cache, and `usableModel` chooses
 * between the two by the time of their folders.
 */
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Voice/Engines/SpeechFiles.h"

#include <QDateTime>
#include <QDir>

using namespace Qt::StringLiterals;

static constexpr auto scriptName = "parakeet_worker.py"_L1;

static QString installedScript()
{
    return ParakeetRuntime::engineFolder() + u'/' + scriptName;
}

// In order of preference: a script that comes with the program wins over the copy in the engine's
// folder.
static QStringList workerScriptCandidates()
{
    return SpeechFiles::resourceCandidates(scriptName)
        << installedScript() << BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/"_L1 + scriptName
        << Platform::current().folders.home + "/Desktop/Peltrook/Resources/"_L1 + scriptName;
}

QString ParakeetRuntime::engineFolder()
{
    return BrillhavenAppSupport::applicationSupportDirectory() + "/Tarrowind"_L1;
}

QString ParakeetRuntime::python()
{
    return engineFolder() + "/parakeet-venv/bin/python"_L1;
}

QString ParakeetRuntime::modelDir(ParakeetModel model)
{
    return engineFolder() + u"/Models/parakeet/%1-int8"_s.arg(Cases::rawValue(model));
}

bool ParakeetRuntime::isRuntimeInstalled()
{
    return SpeechFiles::isProgram(python()) && QFile::exists(workerScript());
}

bool ParakeetRuntime::holdsModel(const QString &folder)
{
    // A folder that doesn't exist lists no entries, so the answer is then false.
    return std::ranges::any_of(QDir(folder).entryList(QDir::AllEntries | QDir::Hidden),
                               [](const QString &name) { return name.endsWith(".onnx"_L1); });
}

/// The model's folder; empty if it isn't on disk.
static QString folderOf(ParakeetModel model)
{
    const QString own = ParakeetRuntime::modelDir(model);
    // The marker or one .onnx file is enough, and this folder wins over the caches.
    if (QFile::exists(own + "/.ready"_L1) || ParakeetRuntime::holdsModel(own))
        return own;
    for (const QString &cache : {Platform::current().folders.home + "/models/huggingface"_L1,
                                 ParakeetRuntime::engineFolder() + "/hf-cache"_L1}) {
        // A Hugging Face cache keeps each revision in its own folder below snapshots; the first
        // one that holds a model is taken.
        const QDir snapshots(cache
                             + u"/hub/models--csukuangfj--parakeet-%1-onnx/snapshots"_s.arg(Cases::rawValue(model)));
        for (const QString &snapshot : snapshots.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            if (ParakeetRuntime::holdsModel(snapshots.filePath(snapshot)))
                return snapshots.filePath(snapshot);
        }
    }
    return {};
}

bool ParakeetRuntime::isModelReady(ParakeetModel model)
{
    return !folderOf(model).isEmpty();
}

ParakeetModel ParakeetRuntime::usableModel(ParakeetModel wanted)
{
    using enum ParakeetModel;
    const ParakeetModel other = wanted == Tdt06bV2 ? Tdt06bV3 : Tdt06bV2;
    const QString folder = folderOf(wanted), otherFolder = folderOf(other);
    // None or one on disk: if v2 is wanted and only v3 is there, v3 is returned. With neither, v2
    // comes back although it isn't ready, so the caller has to ask `isModelReady`.
    if (folder.isEmpty() || otherFolder.isEmpty())
        return otherFolder.isEmpty() ? wanted : other;
    // Both are there: the later folder time decides, and equal times keep `wanted`.
    return QFileInfo(otherFolder).lastModified() > QFileInfo(folder).lastModified() ? other : wanted;
}

QString ParakeetRuntime::workerScript()
{
    const QStringList candidates = workerScriptCandidates();
    const QString found = SpeechFiles::first(candidates, QFile::exists);
    // Never empty, but the path may not exist: callers have to test it.
    return found.isEmpty() ? candidates.last() : found;
}

void ParakeetRuntime::ensureWorkerInstalled()
{
    // A copy that is already there stays as it is, even if the program's script differs.
    if (QFile::exists(installedScript()))
        return;
    // The folder is made first, because `QFile::copy` doesn't create it.
    if (const QString script = workerScript(); QFile::exists(script) && QDir().mkpath(engineFolder()))
        QFile::copy(script, installedScript());
}
