/*
 * Makes the short labels by which a brain is shown, and clears a guessed model from the
 * companion's settings. `statusLabel` joins a shortened model name with a word for the credential.
 * `forgetGuessedModel` is the only function here that changes anything; `chatBody` calls it when a
 * server doesn't know the model.
 */
#include "Voice/Brains/HudBrainPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"

#include <QUrl>

using namespace Qt::StringLiterals;

static QString shortAuth(const QString &authLabel, const OrchestratorBrainScope::Snapshot &brain)
{
    if (brain.provider != LLMProvider::OpenAI)
        return BrainService::of(brain).badge;
    // The order of the tests matters: "Not signed in to ChatGPT" also contains "chatgpt", but must
    // give "no auth".
    const QString label = authLabel.toLower();
    if (label.contains("not signed"_L1))
        return u"no auth"_s;
    if (Text::containsAny(label, {u"oauth", u"chatgpt", u"codex"}))
        return u"ChatGPT"_s;
    return Text::containsAny(label, {u"api key", u"environment"}) ? u"API key"_s : u"OpenAI"_s;
}

QString HudBrainPolicy::shortModelName(const QString &model)
{
    const QString identifier = model.trimmed();
    if (identifier.isEmpty())
        return u"brain"_s;
    // Drops the folders before the name, then shortens known names to their last part:
    // "openai/gpt-5.6-sol" becomes "sol".
    const QString name = identifier.section(u'/', -1);
    for (const QStringView known : {u"gpt-5.6-sol", u"gpt-5.3-codex-spark", u"gpt-5.6-terra", u"gpt-5.6-luna"}) {
        if (name == known)
            return name.section(u'-', -1);
    }
    return Text::clipped(name, 20, 18);
}

QString HudBrainPolicy::shownAddress(const QString &address)
{
    // Without "http://", or with a "/" or "#" in the password, an address has no user for QUrl.
    static const Expression login(uR"(^(\w+://)?[^/]*@)"), loginWithSlash(uR"(^(\w+://)?.*@)");
    return QString(address).replace(QUrl(address).isValid() ? login : loginWithSlash, uR"(\1)"_s);
}

QString HudBrainPolicy::statusLabel(const OrchestratorBrainScope::Snapshot &snapshot, bool sharedBrain,
                                    const QString &authLabel)
{
    const QString label = snapshot.provider == LLMProvider::AppleFoundation
        ? Cases::label(snapshot.provider)
        : u"%1 · %2"_s.arg(shortModelName(snapshot.model), shortAuth(authLabel, snapshot));
    return sharedBrain ? label : u"HUD "_s + label;
}

bool HudBrainPolicy::forgetGuessedModel(const QString &model)
{
    using namespace BrillhavenSettings;
    const QString chosen = hudLlmModel();
    // A model that the user typed in must survive, so it is cleared only if the companion has its
    // own local brain and the name is in the built-in list. An empty choice passes too, since the
    // model may then have come from a default.
    if (hudUsesSharedBrain() || hudLlmProvider() != LLMProvider::Local || (!chosen.isEmpty() && chosen != model)
        || !BrainService::of(LLMProvider::Local).models.contains(model))
        return false;
    hudLlmModel.set({});
    return true;
}
