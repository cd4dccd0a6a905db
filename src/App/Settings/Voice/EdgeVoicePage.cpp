/*
 * Lets the user pick an Edge read-aloud voice from a list narrowed by gender and search text. The
 * gender and the text are kept in the page alone, while the chosen voice is a stored setting.
 * Either filter changing emits filterChanged, which the page follows itself so that its other
 * values keep pace with the list. Choosing a voice stores it first, then moves the gender filter
 * to it, and a preview comes after that.
 */
#include "App/Settings/Voice/EdgeVoicePage.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/VoiceChoices.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Speaking/VoicePreviewPlayer.h"

using namespace Qt::StringLiterals;

CASES(EdgeTTSVoiceGender, {Female, u"female", u"Female"}, {Male, u"male", u"Male"})

EdgeVoicePage::EdgeVoicePage(AppState &app) : SettingsPage(app)
{
    follow(this, &EdgeVoicePage::filterChanged);
    // A stored id the catalog does not know leaves the filter at its default, Female.
    if (const auto voice = EdgeTTSVoiceCatalog::option(storedVoice()))
        m_edgeGenderFilter = voice->gender;
}

QString EdgeVoicePage::storedVoice() const
{
    return BrillhavenSettings::edgeTTSVoice();
}

QString EdgeVoicePage::selectedLine() const
{
    return u"Selected: "_s + EdgeTTSVoiceCatalog::displayName(storedVoice());
}

QList<SettingsChoice> EdgeVoicePage::favorites() const
{
    QList<SettingsChoice> choices;
    // The label is cut at its first " (", so "Anna (UK)" would be shown as "Anna"; a label without
    // one stays whole.
    for (const EdgeTTSVoiceOption &voice : EdgeTTSVoiceCatalog::favorites())
        choices << SettingsChoice{voice.id, voice.label.section(" ("_L1, 0, 0)};
    return choices;
}

QList<SettingsChoice> EdgeVoicePage::genders() const
{
    QList<SettingsChoice> choices;
    for (const EdgeTTSVoiceGender gender : Cases::all<EdgeTTSVoiceGender>()) {
        choices << SettingsChoice{
            Cases::rawValue(gender),
            u"%1 · %2"_s.arg(Cases::label(gender)).arg(EdgeTTSVoiceCatalog::voices(gender).size())};
    }
    return choices;
}

QString EdgeVoicePage::gender() const
{
    return Cases::rawValue(m_edgeGenderFilter);
}

void EdgeVoicePage::showGender(const QString &id)
{
    // An unknown id falls back to the current gender, which setGenderFilter then treats as no
    // change.
    setGenderFilter(Cases::fromRawValue<EdgeTTSVoiceGender>(id).value_or(m_edgeGenderFilter));
}

void EdgeVoicePage::setGenderFilter(EdgeTTSVoiceGender gender)
{
    // exchange stores the new gender and returns the old one, so the signal goes out just for a
    // real change and the list is not reset when a voice of the same gender is chosen.
    if (std::exchange(m_edgeGenderFilter, gender) != gender)
        Q_EMIT filterChanged();
}

QString EdgeVoicePage::query() const
{
    return m_edgeVoiceQuery;
}

void EdgeVoicePage::search(const QString &text)
{
    m_edgeVoiceQuery = text;
    Q_EMIT filterChanged();
}

QList<EdgeTTSVoiceOption> EdgeVoicePage::filteredEdgeVoices() const
{
    QList<EdgeTTSVoiceOption> voices = EdgeTTSVoiceCatalog::voices(m_edgeGenderFilter);
    // A voice stays if its label or its id contains the trimmed text, in either case. An empty or
    // blank query is contained in every string, so it keeps the whole gender.
    voices.removeIf([text = m_edgeVoiceQuery.trimmed()](const EdgeTTSVoiceOption &voice) { // "en-GB" stands in both
        return !voice.label.contains(text, Qt::CaseInsensitive) && !voice.id.contains(text, Qt::CaseInsensitive);
    });
    return voices;
}

QVariantList EdgeVoicePage::voices() const
{
    QVariantList choices;
    for (const EdgeTTSVoiceOption &voice : filteredEdgeVoices())
        choices << QVariant::fromValue(SettingsChoice{voice.id, voice.label, voice.id});
    return choices;
}

QString EdgeVoicePage::countLine() const
{
    const qsizetype count = filteredEdgeVoices().size();
    // One match gives "Female · 1 voice"; none or several take the plural, as in "Female · 0
    // voices".
    return u"%1 · %2 voice%3"_s.arg(Cases::label(m_edgeGenderFilter), QString::number(count),
                                    count == 1 ? u""_s : u"s"_s);
}

void EdgeVoicePage::choose(const QString &id)
{
    BrillhavenSettings::edgeTTSVoice.set(id);
    // The id is stored even if the catalog does not know it. The filter then stays put and the
    // message shows the bare id in place of a label.
    const auto voice = EdgeTTSVoiceCatalog::option(id);
    if (voice)
        setGenderFilter(voice->gender);
    report(u"Edge voice → "_s + (voice ? voice->label : id));
}

void EdgeVoicePage::chooseAndPreview(const QString &id)
{
    choose(id);
    m_app.talk()->voice().previews().playEdge(id);
    m_app.activity()->pushActivity(ActivityKind::Voice, u"Preview Edge "_s + EdgeTTSVoiceCatalog::displayName(id), id);
}

#include "moc_EdgeVoicePage.cpp"
