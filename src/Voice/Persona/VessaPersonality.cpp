/*
 * Builds the voice agent's prompt from the user's stored texts and fills gaps from the chosen
 * template. `instructions` first calls `seedIfNeeded`, which stores missing texts, runs two
 * migrations and mends old names and passages; then it joins the blocks in a fixed order. The
 * settings are the shared state, and even `currentName` may write to them.
 */
#include "Voice/Persona/VessaPersonality.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Settings/PersonaSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Persona/InstructionTexts.h"
#include "Voice/Persona/Ste100WritingPolicy.h"

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;
using namespace VessaPersonality;

// Each flag lets its migration run once, so that a later choice of the user is not overwritten.
constexpr TruthSetting migratedIdentity{u"brillhaven.migratedIdentityToIlvaneV1", false};
constexpr TruthSetting migratedSoul{u"brillhaven.soulMigratedOffCrushV1", false};

/// Settings may hold a copy of a former template. These passages of it are no longer true.
static constexpr std::pair<QStringView, QStringView> formerPassages[] = {
    {u"the Mac menu-bar notch", u"the notch"},
    {u"Anything that will be spoken aloud must be ultra-short (one sentence).",
     u"What is spoken aloud is much shorter."},
    {u"SPEAK: <one short TTS sentence, ≤18 words>", u"SPEAK: <the takeaway, as long as SPEAK LENGTH allows>"},
    {u"SPEAK: one short TTS sentence (≤18 words)", u"SPEAK: the takeaway, as long as SPEAK LENGTH allows"},
    {u"Spoken (SPEAK) is always minimal — never read", u"Never read"},
    {u"\n\nDROPPED CONTEXT:\n- LIVE STATE will list DROPPED CONTEXT paths.\n- When present, treat that bag as the primary "
     "working set (project folder, files, etc.).",
     u""},
    {u"\n\nDROPPED CONTEXT:\n- Drag-drop bag is primary working set when present.", u""},
    {u"SCREEN + DROPPED CONTEXT:", u"SCREEN:"}};

static const SoulTemplate &currentTemplate()
{
    return templateWithId(soulTemplateId().trimmed());
}

// Blanks count as empty. The fallback is only returned; `seedIfNeeded` is what stores it.
static QString storedOr(const TextSetting &setting, const QString &fallback)
{
    const QString stored = setting().trimmed();
    return stored.isEmpty() ? fallback : stored;
}

static bool isLegacyName(const QString &name)
{
    return name.trimmed().compare("Vessa"_L1, Qt::CaseInsensitive) == 0;
}

// A blank name is neither legacy nor the user's own.
static bool isOwnName(const QString &name)
{
    return !name.trimmed().isEmpty() && !isLegacyName(name);
}

// A mere mention does not count: `You are Vessa` is found, `unlike Vessa` is not.
static bool containsLegacyVessaIdentity(const QString &text)
{
    const QString lower = text.toLower();
    return lower.contains(u"vessa")
        && Text::containsAny(lower, {u"you are vessa", u"i'm vessa", u"i am vessa", u"call me vessa", u"named vessa"});
}

static void migrateDefaultIdentityToIlvaneIfNeeded()
{
    if (migratedIdentity())
        return;
    if (!isOwnName(soulName()))
        soulName.set(defaultName);
    // Only the untouched default is replaced; a list that the user edited stays.
    if (wakePhrasesRaw() == defaultWakePhrases)
        wakePhrasesRaw.set(u"hey ilvane, hey me, ok ilvane, ok me, okay ilvane, okay me, hi ilvane, hi me"_s);
    if (wakePhrase().compare("hey vessa"_L1, Qt::CaseInsensitive) == 0)
        wakePhrase.set(u"hey ilvane"_s);
    migratedIdentity.set(true);
}

static void migrateDefaultSoulOffCrushIfNeeded()
{
    if (migratedSoul())
        return;
    // Set before the tests, so users whose texts are left alone are not examined again.
    migratedSoul.set(true);
    const SoulTemplate &standard = templates().first();
    const bool hasFormerTexts =
        Text::containsAny(soulPersona().toLower(), {u"secret crush", u"crush-leak", u"crush intern"})
        || Text::containsAny(soulTagline().toLower(), {u"secret crush", u"hot agent"})
        || Text::containsAny(soulTTSStyle().toLower(), {u"secret crush", u"flirty warmth"});
    // One former phrase in any of the three texts is enough, but only under the standard template.
    // A user of `pro_ops` keeps even a tagline with `hot agent`.
    if (soulTemplateId() != standard.id || !hasFormerTexts)
        return;
    store(standard);
}

static QStringView spokenLength()
{
    // There is no `default`, so the compiler can warn when a new value is not handled.
    switch (speechVerbosity()) {
    case SpeechVerbosity::Balanced: return InstructionTexts::balancedSpeech;
    case SpeechVerbosity::Detailed: return InstructionTexts::detailedSpeech;
    case SpeechVerbosity::Brief: break;
    }
    return InstructionTexts::briefSpeech;
}

const SoulTemplate &VessaPersonality::templateWithId(const QString &id)
{
    const auto found = std::ranges::find(templates(), id, &SoulTemplate::id);
    return found == templates().end() ? templates().first() : *found;
}

// The name is no part of a template, so it survives a change of soul.
void VessaPersonality::store(const SoulTemplate &soul)
{
    soulTemplateId.set(soul.id);
    soulTagline.set(soul.tagline);
    soulPersona.set(soul.systemPersona);
    soulTTSStyle.set(soul.ttsStyle);
    soulRivuderoExtras.set(soul.rivuderoExtras);
}

QString VessaPersonality::currentName()
{
    repairLegacyVessaIdentityIfNeeded();
    return resolvedName(soulName());
}

QString VessaPersonality::resolvedName(const QString &stored)
{
    return isOwnName(stored) ? stored.trimmed() : defaultName;
}

QString VessaPersonality::withCurrentName(const QString &text, const std::optional<QString> &name)
{
    // Ilvane is matched too, so a stored `You are Ilvane` follows a later change of name.
    static const Expression builtInName(
        uR"((?i)(\b(?:you are|i'm|i am|call me|named)\s+)(?:Vessa|Ilvane)\b|\b(?:Vessa|Ilvane)(?=['’]s\b))");
    const QString wanted = name ? name->trimmed() : resolvedName(soulName());
    // A blank `name` leaves the text as it is, placeholders included.
    if (wanted.isEmpty())
        return text;
    // Two steps, so that the name goes in literally and a `\1` in it is not read as a group. For
    // Robin, `You are Vessa` first becomes `You are {{companionName}}` and then `You are Robin`;
    // `Vessa's` becomes `Robin's`.
    return QString(text).replace(builtInName, uR"(\1{{companionName}})"_s).replace("{{companionName}}"_L1, wanted);
}

QString VessaPersonality::tagline()
{
    return storedOr(soulTagline, currentTemplate().tagline);
}

QString VessaPersonality::systemPersonaBase()
{
    return withCurrentName(storedOr(soulPersona, currentTemplate().systemPersona));
}

QString VessaPersonality::rivuderoExtras()
{
    return storedOr(soulRivuderoExtras, currentTemplate().rivuderoExtras);
}

QString VessaPersonality::ttsStyleInstructions()
{
    return withCurrentName(storedOr(soulTTSStyle, currentTemplate().ttsStyle));
}

QString VessaPersonality::instructions(const QString &liveContext, Rivudero rivudero)
{
    // Must come first, since the blocks below read the settings that it mends.
    seedIfNeeded();
    QStringList blocks{u"Your name is %1. Introduce and refer to yourself only as %1."_s.arg(currentName()),
                       u"Never call yourself Vessa — that legacy name is wrong for you."_s,
                       Ste100WritingPolicy::personaWithSte(systemPersonaBase(), soulSte100Enabled())};
    if (rivudero == Rivudero::Yes)
        blocks << rivuderoExtras();
    // Follows the persona and the extras, which leave the length to this block.
    blocks << spokenLength().toString();
    if (!liveContext.trimmed().isEmpty()) {
        blocks << u"LIVE BRILLHAVEN STATE (use for session/project/computer questions only):\n"_s + liveContext
               << InstructionTexts::liveStateTail.toString();
    }
    return blocks.join("\n\n"_L1);
}

void VessaPersonality::seedIfNeeded()
{
    if (soulPersona().trimmed().isEmpty()) {
        // A user who clears this text wants the template's back, and keeps the other texts.
        SoulTemplate soul = currentTemplate();
        // `store` writes all the texts, so the user's own must be carried over here.
        soul.tagline = storedOr(soulTagline, soul.tagline);
        soul.ttsStyle = storedOr(soulTTSStyle, soul.ttsStyle);
        soul.rivuderoExtras = storedOr(soulRivuderoExtras, soul.rivuderoExtras);
        store(soul);
    }
    migrateDefaultIdentityToIlvaneIfNeeded();
    migrateDefaultSoulOffCrushIfNeeded();
    repairLegacyVessaIdentityIfNeeded();
    // Runs for each prompt, so a replacement must not contain a former passage, or the text would
    // change again every time. `the Mac menu-bar notch` becomes `the notch`, which no entry
    // matches.
    for (const TextSetting *setting : {&soulPersona, &soulRivuderoExtras}) {
        const QString stored = (*setting)();
        QString text = stored;
        for (const auto &[former, present] : formerPassages)
            text.replace(former.toString(), present.toString());
        if (text != stored)
            setting->set(text);
    }
}

void VessaPersonality::repairLegacyVessaIdentityIfNeeded()
{
    // Both signs are read before anything is mended, because the voice text below still depends on
    // them.
    const bool isNameLegacy = isLegacyName(soulName());
    const bool isPersonaLegacy = containsLegacyVessaIdentity(soulPersona());
    if (isNameLegacy)
        soulName.set(defaultName);
    if (isPersonaLegacy)
        soulPersona.set(withCurrentName(soulPersona(), defaultName));
    if ((isNameLegacy || isPersonaLegacy) && containsLegacyVessaIdentity(soulTTSStyle()))
        soulTTSStyle.set(withCurrentName(soulTTSStyle(), defaultName));
}
