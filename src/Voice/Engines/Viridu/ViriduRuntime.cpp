/*
 * Names the places of the engine's files and judges them in two ways. `isAvailable` only asks
 * whether they exist, while `isModelIntact` reads the model files in full and compares their
 * hashes. `forgetInstallation` removes the marker, after which `isAvailable` is false although the
 * other files are still there.
 */
#include "Voice/Engines/Viridu/ViriduRuntime.h"

#include "Platform/Json.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"
#include "Voice/Engines/SpeechFiles.h"

#include <QCryptographicHash>
#include <QFile>
#include <QFileInfo>
#include <QJsonObject>

using namespace Qt::StringLiterals;

QString ViriduRuntime::root()
{
    // The version is part of the folder's name, so another version would not share its files.
    return BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/viridu-0.2.4"_L1;
}

QString ViriduRuntime::python()
{
    return root() + "/venv/bin/python"_L1;
}

QString ViriduRuntime::installLog()
{
    return root() + "/install.log"_L1;
}

static QString modelFolder()
{
    return ViriduRuntime::root() + "/models/speech/FermionResearch__Viridu-2/model_viridu2_c4c_int6/"_L1;
}

/// The file that the set-up writes last.
static QString marker()
{
    return ViriduRuntime::root() + "/models/ready-0.2.4"_L1;
}

bool ViriduRuntime::isAvailable()
{
    const QString model = modelFolder();
    // `resource` returns a path even if it finds no script, so the script is tested here like the
    // others.
    const QStringList files{model + "config.json"_L1, model + "packed_manifest.json"_L1, model + "model.fermion"_L1,
                            resource(u"viridu_worker.py"_s), marker()};
    return SpeechFiles::isProgram(python())
        && std::ranges::all_of(files, [](const QString &path) { return QFile::exists(path); });
}

bool ViriduRuntime::isModelIntact()
{
    const QJsonObject digests =
        Json::parse(Files::read(modelFolder() + "packed_manifest.json"_L1).value_or(QByteArray())).toObject();
    for (auto digest = digests.begin(); digest != digests.end(); ++digest) {
        // The manifest lists this file under another name than it has on disk: the digest of
        // "encoder.int8.onnx" is compared with that of "model.fermion".
        const QString name = digest.key() == "encoder.int8.onnx"_L1 ? u"model.fermion"_s : digest.key();
        QFile file(modelFolder() + name);
        // The digest is compared as lower-case hex, which is what `toHex` gives; one in capitals
        // would count as damage.
        QCryptographicHash hash(QCryptographicHash::Sha256);
        if (!QFileInfo(file).isFile() || !file.open(QFile::ReadOnly) || !hash.addData(&file)
            || hash.result().toHex() != digest->toString().toLatin1())
            return false;
    }
    // Without entries the loop has checked nothing, so an empty manifest doesn't pass as intact.
    return !digests.isEmpty();
}

void ViriduRuntime::forgetInstallation()
{
    // The model files stay, so a new set-up can find them.
    QFile::remove(marker());
}

QString ViriduRuntime::resource(const QString &name)
{
    // The last place is a whole path too: a bare name would be taken from the current folder.
    const QStringList candidates = SpeechFiles::resourceCandidates(name) << root() + u'/' + name;
    // The first place that has the file wins, so a copy that comes with the program is taken
    // before one in `root`.
    const QString found = SpeechFiles::first(candidates, QFile::exists);
    return found.isEmpty() ? candidates.last() : found;
}
