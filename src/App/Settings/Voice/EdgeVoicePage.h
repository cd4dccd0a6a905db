#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"
#include "Voice/Speaking/Services/EdgeTTSVoiceCatalog.h"

/// The picker of the read-aloud voice. It opens on the gender of the chosen voice.
class EdgeVoicePage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, storedVoice)
    SHOWN(QString, selectedLine)
    SHOWN_CONSTANT(QList<SettingsChoice>, favorites)
    SHOWN_CONSTANT(QList<SettingsChoice>, genders)
    SHOWN(QString, gender)
    SHOWN(QString, query)
    SHOWN(QString, countLine)
    // Has its own signal, since each `changed` would scroll the list back to its top.
    Q_PROPERTY(QVariantList voices READ voices NOTIFY filterChanged)

public:
    explicit EdgeVoicePage(AppState &app);

    QVariantList voices() const; ///< of `SettingsChoice`

    Q_INVOKABLE void showGender(const QString &id);
    Q_INVOKABLE void search(const QString &text);
    Q_INVOKABLE void choose(const QString &id);
    Q_INVOKABLE void chooseAndPreview(const QString &id);

    Q_SIGNAL void filterChanged();

private:
    QList<EdgeTTSVoiceOption> filteredEdgeVoices() const;
    void setGenderFilter(EdgeTTSVoiceGender gender);

    EdgeTTSVoiceGender m_edgeGenderFilter = EdgeTTSVoiceGender::Female;
    QString m_edgeVoiceQuery;
};
