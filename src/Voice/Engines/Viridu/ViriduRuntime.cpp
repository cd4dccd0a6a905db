#include "Voice/Engines/Viridu/ViriduRuntime.h"

#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Voice/Engines/SpeechFiles.h"

#include <QFile>

using namespace Qt::StringLiterals;

QString ViriduRuntime::root()
{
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

bool ViriduRuntime::isAvailable()
{
    const QString model = root() + "/models/speech/FermionResearch__Viridu-2/model_viridu2_c4c_int6/"_L1;
    const QStringList files{model + "config.json"_L1, model + "packed_manifest.json"_L1, model + "model.fermion"_L1,
                            resource(u"viridu_worker.py"_s), root() + "/models/ready-0.2.4"_L1};
    return SpeechFiles::isProgram(python())
        && std::ranges::all_of(files, [](const QString &path) { return QFile::exists(path); });
}

QString ViriduRuntime::resource(const QString &name)
{
    // The last place is a whole path too: a bare name would be taken from the current folder.
    const QStringList candidates = SpeechFiles::resourceCandidates(name) << root() + u'/' + name;
    const QString found = SpeechFiles::first(candidates, QFile::exists);
    return found.isEmpty() ? candidates.last() : found;
}
