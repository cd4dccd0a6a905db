/*
 * Holds the logic of the settings for language models: which model, server address and key are in
 * force. A local model counts as chosen only for the server it was chosen for, and a key is given
 * out only for its own server, so changing an address also updates those ties. Servers are
 * compared through serverAt, which relies on the normalizing functions further down. Two older
 * settings are migrated when first used, each behind a marker of its own.
 */
#include "Settings/BrainSettings.h"

#include "Platform/Expression.h"
#include "Platform/Log.h"
#include "Platform/Network/Proxies.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

#include <QUrl>

#include <mutex>

using namespace Qt::StringLiterals;

namespace BrillhavenSettings {

static void migrateStuckNimDefaultModelIfNeeded()
{
    constexpr TruthSetting isDone{u"brillhaven.migratedNim70bDefault.v1", false};
    if (isDone())
        return;
    // Read without the default, so that an empty text means that nothing is stored.
    const QString model = TextSetting{llmNimModel.key}().trimmed();
    if (model.isEmpty() || model == "meta/llama-3.3-70b-instruct"_L1) {
        llmNimModel.set(llmNimModel.byDefault.toString());
        if (!model.isEmpty())
            log(u"[NIM] migrated default model → %1 (70B hangs on cloud)"_s.arg(llmNimModel.byDefault));
    }
    // With the marker set, a user who picks the 70B model again later keeps it.
    isDone.set(true);
}

QString NimModelSetting::operator()() const
{
    migrateStuckNimDefaultModelIfNeeded();
    return TextSetting::operator()();
}

constexpr TextSetting foundLocalModel{u"brillhaven.llmLocalModelFound"};
constexpr TruthSetting isModelOfOtherServer{u"brillhaven.llmLocalModelOfOtherServer", false};

// A chosen model wins, then the one found on the server. With neither, the stored text counts,
// even if it belongs to another server, and last the default.
QString LocalModelSetting::operator()() const
{
    const QString found = foundLocalModel();
    return isChosen() || found.isEmpty() ? TextSetting::operator()() : found;
}

void LocalModelSetting::set(const QString &model) const
{
    TextSetting::set(model);
    isModelOfOtherServer.set(false);
}

// Asks for the bare key, since the default would otherwise look like a choice.
bool LocalModelSetting::isChosen() const
{
    return !TextSetting{key}().isEmpty() && !isModelOfOtherServer();
}

void LocalModelSetting::setFound(const QString &model) const
{
    foundLocalModel.set(model);
}

// What was found belongs to the old server and is dropped. The chosen model stays stored but no
// longer counts as chosen until set is called.
void LocalModelSetting::noteNewServer() const
{
    foundLocalModel.set({});
    isModelOfOtherServer.set(true);
}

/// Other paths of a server are the same server: "https://openrouter.ai:443".
static QString serverAt(const QString &address)
{
    const QUrl url(normalizeLocalBaseURL(address));
    const QString host = url.host();
    // A text without a host can't be compared as an address, so it stands for itself.
    if (host.isEmpty())
        return address.trimmed();
    return u"%1://%2:%3"_s.arg(url.scheme(), host == "localhost"_L1 ? u"127.0.0.1"_s : host,
                               QString::number(url.port(url.scheme() == "https"_L1 ? 443 : 80)));
}

/// Keeps a key and the name of its server together.
static std::recursive_mutex serverKeyGuard;

/// A key that nobody has named a server for was stored with the address that is there.
static QString keyOwner(const ServerAddressSetting &server)
{
    const QString owner = TextSetting{server.keyOwner}();
    return owner.isEmpty() ? serverAt(server()) : owner;
}

void ServerAddressSetting::set(const QString &address) const
{
    const std::scoped_lock lock(serverKeyGuard);
    // Must come before the address changes: while no owner is recorded, keyOwner derives it from
    // the current address, and the old key would pass to the new server.
    TextSetting{keyOwner}.set(BrillhavenSettings::keyOwner(*this));
    TextSetting::set(address);
}

void LocalAddressSetting::set(const QString &address) const
{
    const QString before = serverAt((*this)());
    ServerAddressSetting::set(address);
    if (serverAt((*this)()) != before)
        llmLocalModel.noteNewServer();
}

QString ServerKeySetting::operator()() const
{
    return of(server());
}

QString ServerKeySetting::of(const QString &address) const
{
    const std::scoped_lock lock(serverKeyGuard);
    const QString asked = serverAt(address);
    return asked == keyOwner(server) ? SecretSetting::operator()() : SecretSetting{u"%1@%2"_s.arg(key, asked), trim}();
}

void ServerKeySetting::set(const QString &value) const
{
    const std::scoped_lock lock(serverKeyGuard);
    const QString inUse = serverAt(server());
    const bool isOwner = inUse == keyOwner(server);
    const QString ownName = u"%1@%2"_s.arg(key, inUse);
    // The server in use takes the plain entry if it owns it or if it is empty. Otherwise the entry
    // holds another server's key, which must survive, and the value goes under this server's own
    // name.
    if (isOwner || SecretSetting::operator()().isEmpty()) {
        SecretSetting::set(value);
        TextSetting{server.keyOwner}.set(inUse);
        // A key left under the server's own name would come back once another server owned the
        // plain entry.
        if (!isOwner && !SecretSetting{ownName}().isEmpty())
            SecretSetting{ownName}.set({});
    } else {
        SecretSetting{ownName, trim}.set(value);
    }
}

// Repeated here because of isn't virtual: the inherited operator would call the inherited of and
// miss the environment.
QString NimKeySetting::operator()() const
{
    return of(server());
}

QString NimKeySetting::of(const QString &address) const
{
    QString secret = ServerKeySetting::of(address);
    // The environment's key goes to the default service alone, never to a server that the user
    // typed in.
    if (serverAt(normalizeNimBaseURL(address)) != serverAt(server.byDefault.toString()))
        return secret;
    for (const char *variable : {"NVIDIA_API_KEY", "NGC_API_KEY"}) {
        // The stored key wins, then NVIDIA_API_KEY, then NGC_API_KEY.
        if (secret.isEmpty())
            secret = qEnvironmentVariable(variable).trimmed();
    }
    return secret;
}

LLMProvider HudProviderSetting::operator()() const
{
    return ChoiceSetting<LLMProvider>{key, llmProvider()}();
}

void HudProviderSetting::set(LLMProvider provider) const
{
    persist(Cases::rawValue(provider), key);
}

static void migrateAssistantModeIfNeeded()
{
    constexpr QStringView marker = u"brillhaven.assistantModeSmartDefaultV1";
    if (liveStore().value(marker))
        return;
    // Written directly, since superFastMode.set would call this function again before the marker
    // is there, without end.
    persist(false, superFastMode.key);
    persist(true, marker);
}

bool FastModeSetting::operator()() const
{
    migrateAssistantModeIfNeeded();
    return TruthSetting::operator()();
}

void FastModeSetting::set(bool value) const
{
    // Migrating first keeps a later read from switching off what is set here.
    migrateAssistantModeIfNeeded();
    TruthSetting::set(value);
}

QString normalizeLocalBaseURL(const QString &text)
{
    // "localhost:11434/v1", "nas:8080", "a.org", "[::1]"
    static const Expression host(
        uR"(^(?:localhost|[\w\-]+(?=:\d)|[\w\-]+(?:\.[\w\-]+)+|\[[0-9a-fA-F:]+\])(?::\d+)?(?:/|$))");
    // "/api/chat", "/chat/completions"
    static const Expression question(
        uR"(/(?:api/(?:chat|generate|tags)|(?:chat/)?completions|models|responses|embeddings)/?$)");
    static const Expression withoutPath(uR"(^(https?://[^/?#]+)/?$)"); // "https://a.org/"
    // "a.org/v1", but not "nas.local"
    static const Expression publicName(uR"(^(?:[\w\-]+\.)+(?!local\b|lan\b|home\b|internal\b)[a-zA-Z]{2,}(?:/|$))");
    QString url = text.trimmed();
    if (url.contains(host))
        url.prepend(url.contains(publicName) ? "https://"_L1 : "http://"_L1);
    // The order matters: removing the endpoint can leave a bare host, which then gets its "/v1".
    return url.remove(question).replace(withoutPath, uR"(\1/v1)"_s);
}

QString normalizeNimBaseURL(const QString &text)
{
    QString url = text.trimmed();
    if (url.isEmpty())
        return llmNimBaseURL.byDefault.toString();
    if (url.endsWith(u'/'))
        url.chop(1);
    return url.endsWith("/v1"_L1) ? url : url + "/v1"_L1;
}

bool isOwnMachine(const QString &url)
{
    return Proxies::isThisComputer(QUrl(normalizeLocalBaseURL(url)));
}

static constexpr QStringView codexCatalogKey = u"bh.codexModelCatalog";

void cacheCodexCatalog(const QStringList &models)
{
    Platform::current().preferences->standard().set(codexCatalogKey, models);
}

QStringList cachedCodexCatalog()
{
    return Platform::current().preferences->standard().texts(codexCatalogKey).value_or(QStringList());
}

// The name patterns count beside the catalog, so a catalog can add models but not rule one out. An
// empty list that is passed in does not lead to the cached one.
bool isCodexSubscriptionModel(const QString &model, const std::optional<QStringList> &catalogModels)
{
    const QString id = model.trimmed().toLower();
    if (id.isEmpty())
        return false;
    const QStringList catalog = catalogModels ? *catalogModels : cachedCodexCatalog();
    return catalog.contains(id, Qt::CaseInsensitive) || Text::startsWithAny(id, {u"gpt-5.6-", u"gpt-5.5", u"gpt-5.4"})
        || id.contains("codex-spark"_L1) || id == "codex-auto-review"_L1;
}

} // namespace BrillhavenSettings
