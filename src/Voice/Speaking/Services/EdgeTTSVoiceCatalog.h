#pragma once

#include <QList>
#include <QString>

#include <optional>

enum class EdgeTTSVoiceGender { Female, Male };

struct EdgeTTSVoiceOption
{
    QString id; ///< "en-US-AvaNeural"
    EdgeTTSVoiceGender gender;
    QString locale;
    QString label; ///< "Ava (en-US)"
};

/// The voices of the read-aloud service.
namespace EdgeTTSVoiceCatalog {

const QList<EdgeTTSVoiceOption> &voices(EdgeTTSVoiceGender gender);
const QList<EdgeTTSVoiceOption> &favorites();
std::optional<EdgeTTSVoiceOption> option(const QString &id);
/// The label, also of a voice that is not listed.
QString displayName(const QString &id);

} // namespace EdgeTTSVoiceCatalog
