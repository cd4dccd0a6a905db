/*
 * Answers questions about each Whisper model, from its file name and address to the texts shown to
 * the user. Size, digest and description come from one table, and names come from the cases of the
 * enumeration.
 */
#include "Voice/Engines/Whisper/WhisperModel.h"

using namespace Qt::StringLiterals;

namespace {

// The row is picked with `int(model)`, so a new model needs its row at the same position. Size and
// digest belong to the exact file that `downloadURL` names: change all of them together.
struct Facts
{
    qint64 bytes;
    const char *sha256;
    QStringView description;
};

// In the order of the enumeration.
constexpr Facts facts[] = {
    {77691713, "be07e048e1e599ad46341c8d2a135645097a538221678b7acdd1b1919c6e1b21",
     u"fastest · lower accuracy · English"},
    {147951465, "60ed5bc3dd14eea856493d334349b405782ddcaf0028d4b5df4088345fba2efe", u"fast · good · English"},
    {487601967, "1be3a9b2063867b937e64e2ec7483364a79917e157fa98c5d94b5c1fffea987b", u"best small balance · English"},
    {487614201, "c6138d6d58ecc8322097e0f987c32f1be8bb0a18532a3f88f734d1bbf9c41e5d",
     u"English-only · slightly sharper EN"},
    {336191657, "7691eb11167ab7aaf6b3e05d8266f2fd9ad89c550e433f86ac266ebdee6c970a", u"distilled EN · very fast"},
};

} // namespace

QString WhisperModels::fileName(WhisperModel model)
{
    // `SmallEn` gives "ggml-small.en.bin". The same name is used on the server and on disk.
    return u"ggml-%1.bin"_s.arg(Cases::rawValue(model));
}

bool WhisperModels::isEnglishOnly(WhisperModel model)
{
    return model == WhisperModel::SmallEn || model == WhisperModel::DistillSmallEn;
}

QString WhisperModels::downloadSizeLabel(WhisperModel model)
{
    // Counts 1048576 bytes to the MB: 487601967 bytes give 465.
    return u"%1 MB"_s.arg(double(expectedBytes(model)) / (1 << 20), 0, 'f', 0);
}

QString WhisperModels::description(WhisperModel model)
{
    return facts[int(model)].description.toString();
}

QString WhisperModels::statusLine(WhisperModel model, bool isDownloaded)
{
    return (isDownloaded ? u"Ready · %1 on disk"_s : u"Not downloaded · %1"_s).arg(downloadSizeLabel(model));
}

QString WhisperModels::downloadButtonTitle(WhisperModel model)
{
    return u"Download %1 · %2"_s.arg(Cases::label(model), downloadSizeLabel(model));
}

QUrl WhisperModels::downloadURL(WhisperModel model)
{
    // Each path names a commit instead of a branch, so the file behind it stays the same.
    const QString revision = model == WhisperModel::DistillSmallEn
        ? u"distil-whisper/distil-small.en/resolve/9e4a67ca4569c30be43a3fe7fba1621e504f0093"_s
        : u"ggerganov/whisper.cpp/resolve/5359861c739e955e79d9a303bcbc70fb988958b1"_s;
    return QUrl(u"https://huggingface.co/%1/%2"_s.arg(revision, fileName(model)));
}

qint64 WhisperModels::expectedBytes(WhisperModel model)
{
    return facts[int(model)].bytes;
}

QByteArray WhisperModels::expectedSHA256(WhisperModel model)
{
    // This is the digest as hexadecimal text, not its raw bytes.
    return facts[int(model)].sha256;
}
