/*
 * Builds the sets of functions with which a KeyField saves, clears and reports a key. A failure
 * comes back with a sentence for the user, just as a success does, so the field can show either in
 * the same way. NIM differs from the rest: its key goes into the settings, its functions run on
 * the calling thread, and it offers no status.
 */
#include "App/Brain/KeyStores.h"

#include "Sessions/Hosts/CursorCloudKeyStore.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainService.h"
#include "Voice/Credentials/APIKeyStore.h"
#include "Voice/Credentials/QuennetKeyStore.h"

using namespace Qt::StringLiterals;
using Status = KeyField::Status;

// Turns a plain yes or no into an outcome with its sentence. Everything is captured by value,
// since the function runs after this call has returned.
static std::function<CredentialOutcome()> clearing(bool (*clear)(), const QString &success, const QString &failure)
{
    return [=] { return clear() ? CredentialOutcome(success) : CredentialFailure{failure}; };
}

KeyField::Store KeyStores::openAI()
{
    return {APIKeyStore::saveAPIKey,
            clearing(APIKeyStore::clearAPIKey, u"API key cleared. ChatGPT OAuth still used if signed in via Codex."_s,
                     u"Could not remove the OpenAI API key."_s),
            [] {
                using enum APIKeyStore::AuthStatus::Kind;
                const auto [kind, label] = APIKeyStore::authStatus();
                // A sign-in can be used but is no saved key: `hasKey` is true for two kinds only,
                // `isOK` for every kind but None.
                return Status{label, kind == EnvironmentKey || kind == SavedKey, kind != None};
            }};
}

KeyField::Store KeyStores::ofService(LLMProvider provider)
{
    const BrainService &service = BrainService::of(provider);
    // The functions keep a reference to the service, which must therefore outlive them.
    return {.save = [&service](const QString &typed) { return service.saveKey(typed); },
            .clear = [&service]() -> CredentialOutcome {
                if (service.keyFile->clear())
                    return service.keyName + u" cleared."_s;
                return CredentialFailure{u"Could not remove the %1."_s.arg(service.keyName)};
            },
            .status = [&service] { return Status{service.keyStatus(), service.keyFile->key().has_value()}; },
            .name = service.keyName,
            .placeholder = service.keyPlaceholder(),
            .note = service.keyNote()};
}

KeyField::Store KeyStores::nim()
{
    const auto save = [](const QString &typed) -> CredentialOutcome {
        BrillhavenSettings::llmNimAPIKey.set(KeyFile::pasted(typed));
        // A typed key succeeds without a sentence; only an empty one goes on to the texts about
        // clearing.
        if (!typed.trimmed().isEmpty())
            return QString();
        return BrillhavenSettings::isOwnMachine(BrillhavenSettings::llmNimBaseURL())
            ? u"Key cleared · local NIM may still work"_s
            : u"Key cleared"_s;
    };
    // Clearing is a save of nothing: the empty text overwrites the stored key.
    return {.save = save, .clear = std::bind_front(save, QString()), .usesFiles = false};
}

KeyField::Store KeyStores::quennet()
{
    return {QuennetKeyStore::saveAPIKey,
            clearing(QuennetKeyStore::clearAPIKey, u"Quennet / Dravo key cleared — Continue uses recency."_s,
                     u"Could not remove the Quennet key."_s),
            [] { return Status{QuennetKeyStore::displayLabel(), QuennetKeyStore::apiKey().has_value()}; }};
}

KeyField::Store KeyStores::cursorCloud()
{
    return {CursorCloudKeyStore::saveAPIKey,
            clearing(CursorCloudKeyStore::clearAPIKey, u"Cursor API key cleared — cloud agents stay off the island."_s,
                     u"Could not remove the Cursor API key."_s),
            [] { return Status{CursorCloudKeyStore::displayLabel(), CursorCloudKeyStore::apiKey().has_value()}; }};
}
