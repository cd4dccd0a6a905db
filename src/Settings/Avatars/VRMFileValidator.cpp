/*
 * Decides whether a binary glTF file is a VRM model that needs no other file, going from cheap
 * checks to costly ones. validateFile reads the first 20 bytes, then only as much as they announce
 * for the description, and hands both to validate. That one repeats the header checks, since it
 * can also be called directly, and parses the JSON last. The first check that fails names the
 * error.
 */
#include "Settings/Avatars/VRMFileValidator.h"

#include "Platform/Json.h"
#include "Platform/Text.h"

#include <QFile>
#include <QFileInfo>
#include <QtEndian>

using namespace Qt::StringLiterals;
using enum VRMValidationError;

// The file header of 12 bytes (magic, version, total length) and the first chunk's 8 (length,
// type).
constexpr qint64 headerSize = 20;
constexpr qint64 largestDescription = 8'388'608;
constexpr qsizetype longestName = 32;

// The caller makes sure that four bytes follow the offset. The wider result lets sums and
// comparisons with file sizes go without overflow.
static qint64 uint32LE(const QByteArray &header, qsizetype offset)
{
    return qFromLittleEndian<quint32>(header.constData() + offset);
}

static std::optional<VRMValidationError> headerError(const QByteArray &start, qint64 fileSize)
{
    if (fileSize > VRMFileValidator::largestFile)
        return TooLarge;
    // This must come before the reads at offsets 4 and 8, which don't check the size themselves.
    if (fileSize < headerSize || start.size() < headerSize)
        return TooSmall;
    if (!start.startsWith("glTF"))
        return NotGLB;
    if (uint32LE(start, 4) != 2)
        return UnsupportedVersion;
    // A file that was cut short or has bytes appended fails here.
    if (uint32LE(start, 8) != fileSize)
        return LengthMismatch;
    return std::nullopt;
}

// A file that carries both extensions counts as 1.0, since that one is asked for first.
static std::optional<QString> specVersion(const QJsonValue &scene)
{
    const auto uses = [&scene](QLatin1StringView extension) {
        return scene["extensionsUsed"_L1].toArray().contains(extension)
            || scene["extensions"_L1].toObject().contains(extension);
    };
    if (uses("VRMC_vrm"_L1))
        return u"1.0"_s;
    return uses("VRM"_L1) ? std::optional(u"0.x"_s) : std::nullopt;
}

// A resource without a URI isn't external, nor is one that holds its data in a "data:" URI.
static bool hasExternalURI(const QJsonValue &scene)
{
    for (const auto list : {"buffers"_L1, "images"_L1}) {
        for (const QJsonValue resource : scene[list].toArray()) {
            const QJsonValue uri = resource["uri"_L1];
            if (uri.isString() && !uri.toString().startsWith("data:"_L1))
                return true;
        }
    }
    return false;
}

// The 0.x title stands in when the 1.0 name isn't a text. A blank result gives none.
static std::optional<QString> metaName(const QJsonValue &scene)
{
    const QJsonValue extensions = scene["extensions"_L1];
    const QString title = extensions["VRM"_L1]["meta"_L1]["title"_L1].toString();
    const QString name = extensions["VRMC_vrm"_L1]["meta"_L1]["name"_L1].toString(title).trimmed();
    return name.isEmpty() ? std::nullopt : std::optional(Text::first(name, longestName));
}

VRMFileValidator::Verdict VRMFileValidator::validateFile(const QString &path)
{
    QFile file(path);
    const qint64 size = file.size();
    if (size > largestFile)
        return TooLarge;
    // A missing file has size 0, passes the limit above and ends here as NotGLB, as a folder does.
    if (!QFileInfo(file).isFile() || !file.open(QFile::ReadOnly))
        return NotGLB;
    const QByteArray header = file.read(headerSize);
    if (const auto error = headerError(header, size))
        return *error;
    const qint64 length = uint32LE(header, 12);
    // Checked before the read, so that a false length can't make it load more than the limit.
    if (length > largestDescription)
        return BadJSON;
    return validate(header + file.read(length), size);
}

VRMFileValidator::Verdict VRMFileValidator::validate(const QByteArray &start, qint64 fileSize)
{
    if (const auto error = headerError(start, fileSize))
        return *error;
    if (start.mid(16, 4) != "JSON")
        return MissingJSON;
    const qint64 length = uint32LE(start, 12);
    // A short read shows up here: a length of 100 needs 120 bytes, both in the file and in what
    // was read.
    if (length == 0 || length > largestDescription || headerSize + length > std::min<qint64>(fileSize, start.size()))
        return BadJSON;
    const QJsonValue scene = Json::parse(QByteArrayView(start).sliced(headerSize, length));
    if (!scene.isObject())
        return BadJSON;
    const auto version = specVersion(scene);
    if (!version)
        return NotVRM;
    if (hasExternalURI(scene))
        return ExternalReference;
    return VRMInfo{metaName(scene), *version};
}
