/*
 * Shows and edits the texts of the persona, which live in settings and not in the page. A text
 * with nothing stored is filled in from VessaPersonality. Edits are written straight to their
 * setting and followed by changed(), while a template is handed to VessaPersonality as a whole.
 */
#include "App/Settings/Companion/SoulPage.h"

#include "Settings/PersonaSettings.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

// The fallback is passed as a function, so it is worked out only when needed. Just an empty text
// falls back; a single space counts as stored.
static QString storedOr(const TextSetting &setting, QString (*fallback)())
{
    const QString stored = setting();
    return stored.isEmpty() ? fallback() : stored;
}

QList<SettingsChoice> SoulPage::templates() const
{
    QList<SettingsChoice> choices;
    for (const VessaPersonality::SoulTemplate &soul : VessaPersonality::templates())
        choices << SettingsChoice{soul.id, soul.label, soul.detail};
    return choices;
}

QString SoulPage::templateId() const
{
    return soulTemplateId();
}

QString SoulPage::tagline() const
{
    return storedOr(soulTagline, VessaPersonality::tagline);
}

QString SoulPage::persona() const
{
    return storedOr(soulPersona, VessaPersonality::systemPersonaBase);
}

QString SoulPage::ttsStyle() const
{
    return storedOr(soulTTSStyle, VessaPersonality::ttsStyleInstructions);
}

QString SoulPage::rivuderoExtras() const
{
    return storedOr(soulRivuderoExtras, VessaPersonality::rivuderoExtras);
}

bool SoulPage::writesPlainly() const
{
    return soulSte100Enabled();
}

void SoulPage::applyTemplate(const QString &id)
{
    // Stored before the announcement, so that whoever reacts to it reads the new texts.
    VessaPersonality::store(VessaPersonality::templateWithId(id));
    announceChange();
}

void SoulPage::editTagline(const QString &text)
{
    // Clearing the field stores an empty text, after which tagline() returns the fallback.
    soulTagline.set(text);
    Q_EMIT changed();
}

void SoulPage::editPersona(const QString &text)
{
    soulPersona.set(text);
    Q_EMIT changed();
}

void SoulPage::editTtsStyle(const QString &text)
{
    soulTTSStyle.set(text);
    Q_EMIT changed();
}

void SoulPage::editRivuderoExtras(const QString &text)
{
    soulRivuderoExtras.set(text);
    Q_EMIT changed();
}

void SoulPage::switchPlainWriting(bool isOn)
{
    soulSte100Enabled.set(isOn);
    report(isOn ? u"ASD-STE100 writing principles on — next LLM turn"_s : u"ASD-STE100 writing principles off"_s);
}

#include "moc_SoulPage.cpp"
