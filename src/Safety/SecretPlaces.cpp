#include "Safety/SecretPlaces.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

// In /proc lies each process's environment, with the providers' keys.
constexpr QStringView deniedPrefixes[] = {
    u"/system", u"/library/keychains", u"/private/var/db", u"/private/etc", u"/etc",        u"/dev",
    u"/sbin",   u"/usr/sbin",          u"/proc",           u"/sys",         u"/run/secrets"};
constexpr QStringView secretDirectoryNames[] = {
    u".ssh",        u".gnupg",  u".aws",  u".claude", u".codex", u".cursor",         u".opencode", u".grok",
    u".brillhaven", u".docker", u".kube", u".azure",  u".pki",   u".password-store", u".mozilla",  u".thunderbird"};
constexpr QStringView secretConfigTools[] = {u"gh",       u"gcloud",        u"opencode",     u"dconf",
                                             u"chromium", u"google-chrome", u"bravesoftware"};
constexpr QStringView secretApplicationSupport[] = {u"brillhaven", u"cursor", u"claude", u"codex", u"opencode"};
constexpr QStringView keyringFolders[] = {u"keyrings", u"kwalletd"};
constexpr QStringView deniedBasenames[] = {
    u".ssh",        u".gnupg", u".aws",       u"id_rsa",       u"id_ed25519",      u"id_ecdsa",
    u"credentials", u".env",   u".env.local", u".env.staging", u".env.production", u"grok.env",
    u".netrc",      u".npmrc", u".pypirc",    u"auth.json",    u".claude.json",    u"com.corvanel.brillhaven.plist"};
constexpr QStringView keyFileExtensions[] = {u"pem", u"key", u"p12", u"pfx", u"kdbx", u"pgpass"};
constexpr QStringView sourceCodeExtensions[] = {u"swift", u"m",    u"h",  u"mm",  u"c",   u"cc",   u"cpp", u"hpp",
                                                u"js",    u"mjs",  u"ts", u"tsx", u"jsx", u"py",   u"rb",  u"go",
                                                u"rs",    u"java", u"kt", u"cs",  u"php", u"html", u"css", u"md"};

bool HostWorkspaceTools::basenameIsSecret(const QString &name)
{
    const QString lower = name.toLower();
    if (Text::isAmong(lower, deniedBasenames) || Text::containsAny(lower, {u"credential", u"token", u".env"})
        || (lower.startsWith("com.corvanel.brillhaven"_L1) && lower.endsWith(".plist"_L1)))
        return true;
    if (lower.startsWith(u'.') && lower.endsWith("_history"_L1)) // a shell's has every key that was ever exported
        return true;
    const QString extension = lower.contains(u'.') ? lower.section(u'.', -1) : QString();
    if (Text::isAmong(extension, keyFileExtensions))
        return true;
    return !Text::isAmong(extension, sourceCodeExtensions) && lower.contains("auth"_L1);
}

/// The folders that coding agents keep in the home folder, and their names among other programs' settings and data.
struct AgentPlaces
{
    QStringList folders = CodingAgents::folderNames(), names = CodingAgents::sources();

    static const AgentPlaces &all()
    {
        static const auto &places = *new AgentPlaces;
        return places;
    }
};

static bool passesSecretFolder(const QStringList &components)
{
    const AgentPlaces &agents = AgentPlaces::all();
    if (std::ranges::any_of(components, [&](const QString &name) { return agents.folders.contains(name); }))
        return true;
    const qsizetype firstConfig = components.indexOf(".config"_L1);
    for (qsizetype i = 0; i < components.size(); ++i) {
        const QString &name = components[i];
        const QString next = components.value(i + 1);
        const QString third = components.value(i + 2);
        const bool isTool = Text::isAmong(third, secretApplicationSupport) || agents.names.contains(third);
        if (Text::isAmong(name, secretDirectoryNames))
            return true;
        if (i == firstConfig
            && (Text::isAmong(next, secretConfigTools) || Text::isAmong(next, secretApplicationSupport)))
            return true;
        if (i == firstConfig && agents.names.contains(next))
            return true;
        if (name == "library"_L1
            && (Text::isAmong(next, {u"preferences", u"keychains"}) || (next == "application support"_L1 && isTool)))
            return true;
        if (name == ".local"_L1 && next == "share"_L1 && (isTool || Text::isAmong(third, keyringFolders)))
            return true;
    }
    return false;
}

SecretPlaces::SecretPlaces()
{
    const Folders &folders = Platform::current().folders;
    const QString data = BrillhavenAppSupport::applicationSupportDirectory();
    const QString realHome = HostWorkspaceTools::realPath(folders.home);
    const auto add = [&](const QString &place) {
        for (const QString &form : {place, HostWorkspaceTools::realPath(place)}) {
            if (!form.isEmpty() && !Paths::isWithin(realHome, form))
                m_places << form.toLower();
        }
    };
    const auto addBelow = [&add](const QString &folder, const auto &names) {
        for (const QStringView name : names)
            add(folder + u'/' + name.toString());
    };

    add(folders.settings);
    add(data + "/Brillhaven"_L1);
    for (const LiveAgentKind kind : CodingAgents::supported)
        add(CodingAgents::folder(kind, folders.home));
    for (const QString &name : AgentPlaces::all().folders)
        add(folders.home + u'/' + name);
    for (const QString &name : AgentPlaces::all().names) {
        add(data + u'/' + name);
        if (const QString config = Paths::parent(folders.settings); config != folders.home)
            add(config + u'/' + name);
    }
    addBelow(folders.home, secretDirectoryNames);
    addBelow(folders.home, std::initializer_list<QStringView>{u".netrc", u".npmrc", u".pypirc", u".env"});
    addBelow(data, secretApplicationSupport);
    addBelow(data, keyringFolders);
    if (const QString config = Paths::parent(folders.settings); config != folders.home) {
        addBelow(config, secretConfigTools);
        addBelow(config, secretApplicationSupport);
    }
    m_places.removeDuplicates();
}

std::optional<QString> SecretPlaces::secretPathReason(const QString &path) const
{
    const QString lower = QString(path).replace(u'\\', u'/').toLower();
    const QStringList components = lower.split(u'/', Qt::SkipEmptyParts);
    const auto holdsPath = [&lower](QStringView folder) { return Paths::isWithin(lower, folder); };
    const QString blockedPath = "FAILED: blocked path "_L1 + path;

    // The system reads a path only up to a zero.
    if (lower.contains(QChar::Null) || std::ranges::any_of(deniedPrefixes, holdsPath) || passesSecretFolder(components))
        return blockedPath;
    if (!components.isEmpty() && HostWorkspaceTools::basenameIsSecret(components.last()))
        return "FAILED: blocked file "_L1 + components.last();
    return std::ranges::any_of(m_places, holdsPath) ? std::optional(blockedPath) : std::nullopt;
}

std::optional<QString> SecretPlaces::deny(const QString &path) const
{
    if (path.isEmpty())
        return std::nullopt;
    if (const auto refusal = secretPathReason(path))
        return refusal;
    const QString real = HostWorkspaceTools::realPath(path);
    if (real.isEmpty())
        return "FAILED: blocked path "_L1 + path;
    return real == path ? std::nullopt : secretPathReason(real);
}
