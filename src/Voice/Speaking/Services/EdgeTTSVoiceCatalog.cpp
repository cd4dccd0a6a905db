#include "Voice/Speaking/Services/EdgeTTSVoiceCatalog.h"

#include "Voice/Speaking/Services/EdgeTTSVoices.h"

using namespace Qt::StringLiterals;
using enum EdgeTTSVoiceGender;

static QList<EdgeTTSVoiceOption> optionsOf(QStringView names, EdgeTTSVoiceGender gender)
{
    QList<EdgeTTSVoiceOption> options;
    for (const QString &name : names.toString().split(u' ', Qt::SkipEmptyParts)) {
        const QString locale = name.section(u'-', 0, -2);
        options << EdgeTTSVoiceOption{name + "Neural"_L1, gender, locale,
                                      u"%1 (%2)"_s.arg(name.section(u'-', -1), locale)};
    }
    return options;
}

const QList<EdgeTTSVoiceOption> &EdgeTTSVoiceCatalog::voices(EdgeTTSVoiceGender gender)
{
    static const auto females = optionsOf(EdgeTTSVoices::female, Female), males = optionsOf(EdgeTTSVoices::male, Male);
    return gender == Female ? females : males;
}

const QList<EdgeTTSVoiceOption> &EdgeTTSVoiceCatalog::favorites()
{
    static const auto favorites = [] {
        QList<EdgeTTSVoiceOption> found;
        for (const char *id :
             {"en-US-EmmaMultilingualNeural", "en-US-AvaNeural", "en-US-JennyNeural", "en-US-AriaNeural",
              "en-US-AndrewNeural", "en-US-GuyNeural", "en-GB-SoniaNeural", "en-GB-RyanNeural"}) {
            if (const auto voice = option(QString::fromLatin1(id)))
                found << *voice;
        }
        return found;
    }();
    return favorites;
}

std::optional<EdgeTTSVoiceOption> EdgeTTSVoiceCatalog::option(const QString &id)
{
    for (const EdgeTTSVoiceGender gender : {Female, Male}) {
        if (const auto found = std::ranges::find(voices(gender), id, &EdgeTTSVoiceOption::id);
            found != voices(gender).end())
            return *found;
    }
    return std::nullopt;
}

QString EdgeTTSVoiceCatalog::displayName(const QString &id)
{
    const auto voice = option(id);
    return voice ? voice->label : QString(id).remove("Neural"_L1);
}
