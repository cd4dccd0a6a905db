#include "Safety/ForbiddenPlaces.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Safety/HostWorkspacePaths.h"
#include "Settings/CodingAgent.h"

using namespace Qt::StringLiterals;

// In /proc lies each process's environment, with the providers' keys.
constexpr QStringView deniedPrefixes[] = {
    u"/system", u"/library/keychains", u"/private/var/db", u"/private/etc", u"/etc", u"/dev",
    u"/sbin",   u"/usr/sbin",          u"/proc",           u"/run/secrets"};
constexpr QStringView secretDirectoryNames[] = {
    u".ssh",      u".gnupg",          u".aws",         u".brillhaven",  u".docker",    u".kube",     u".azure",
    u".pki",      u".password-store", u".mozilla",     u".thunderbird", u".librewolf", u".waterfox", u".zen",
    u".kaggle",   u".pulumi",         u".terraform.d", u".oci",         u".aliyun",    u".sops",     u".databricks",
    u".mc",       u".bitcoin",        u".litecoin",    u".dogecoin",    u".ethereum",  u".electrum", u".exodus",
    u".solana",   u".bitmonero",      u".foundry",     u".sparrow",     u".purple",    u".weechat",  u".irssi",
    u".mutt",     u".getmail",        u".vnc",         u".putty",       u".remmina",   u".tsh",      u".cloudflared",
    u".ngrok2",   u".snowflake",      u".snowsql",     u".dbt",         u".fly",       u".wrangler", u".talos",
    u".ibmcloud", u".bluemix",        u".keybase",     u".age",         u".minisign"};
constexpr QStringView secretConfigTools[] = {
    // clients of clouds and hosts, which keep their sign-in there
    u"gh", u"glab-cli", u"hub", u"github-copilot", u"gcloud", u"stripe", u"heroku", u"doctl", u"hcloud", u"scw",
    u"netlify", u"vercel", u"supabase", u"configstore", u"rclone", u"helm", u"fly", u".wrangler", u"linode-cli",
    u"vultr-cli.yaml", u"ngrok", u"cachix", u"openai", u"io.datasette.llm", u"aichat", u"nextcloud", u"syncthing",
    u"postman", u"keybase", u"tailscale", u"wireguard", u"openvpn",
    // mail
    u"msmtp", u"mutt", u"neomutt", u"isyncrc", u"aerc", u"himalaya", u"offlineimap", u"hexchat", u"weechat",
    // keys, keyrings and backups
    u"sops", u"age", u"borg", u"restic", u"op", u"bitwarden", u"bitwarden cli", u"keepassxc", u"keepass", u"1password",
    u"gopass", u"rbw", u"dconf", u"goa-1.0",
    // browsers, and programs that are one inside
    u"chromium", u"google-chrome", u"google-chrome-beta", u"google-chrome-unstable", u"bravesoftware",
    u"microsoft-edge", u"vivaldi", u"opera", u"mozilla", u"signal", u"slack", u"discord", u"element", u"exodus",
    u"ledger live", u"solana", u"evolution", u"filezilla", u"remmina"};
constexpr QStringView keyringFolders[] = {u"keyrings", u"kwalletd",    u"evolution",      u"telegramdesktop",
                                          u"gnupg",    u"gopass",      u"password-store", u"pass",
                                          u"rbw",      u"dbeaverdata", u"remmina",        u"keybase"};
/// A name and the one below it that only together tell of a secret.
constexpr QStringView secretPairs[][2] = {{u"sops", u"age"},
                                          {u"borg", u"keys"},
                                          {u".m2", u"settings.xml"},
                                          {u".m2", u"settings-security.xml"},
                                          {u".gradle", u"gradle.properties"}};
/// Below these lie the profiles of browsers, also of those that were installed as a Flatpak or a Snap.
constexpr QStringView profileRoots[] = {u".config", u".var", u"snap"};
constexpr QStringView profileFiles[] = {u"cookies", u"login data", u"web data", u"local storage"};
constexpr QStringView deniedBasenames[] = {
    u".ssh", u".gnupg", u".aws", u".env", u".env.local", u".env.staging", u".env.production", u"grok.env", u".netrc",
    u"_netrc", u".npmrc", u".pypirc", u".yarnrc.yml", u"auth.json", u".claude.json", u"com.corvanel.brillhaven.plist",
    // passwords of databases, mail and servers
    u".my.cnf", u".mylogin.cnf", u".s3cfg", u".boto", u".dockercfg", u".dockerconfigjson", u"kubeconfig", u".envrc",
    u".muttrc", u".msmtprc", u"msmtprc", u".mbsyncrc", u".offlineimaprc", u".fetchmailrc", u".curlrc", u".wgetrc",
    u".ftpconfig", u"sftp.json", u"sitemanager.xml", u"recentservers.xml", u"wp-config.php", u"local.settings.json",
    u"rclone.conf", u".rclone.conf", u".vault_pass", u"service-account.json", u"serviceaccountkey.json",
    u".databrickscfg", u".terraformrc", u".cvspass", u".dev.vars", u"pip.conf", u"nuget.config", u"key.properties",
    u"talosconfig", u"netrc", u"accesskeys.csv", u"rootkey.csv", u"state.vscdb", u"fish_history",
    // browsers and wallets
    u"logins.json", u"key3.db", u"key4.db", u"cookies.sqlite", u"cookies.txt", u"wallet.dat", u"secring.gpg"};
constexpr QStringView keyFileNames[] = {u"id_rsa", u"id_dsa", u"id_ecdsa", u"id_ed25519"};
constexpr QStringView keyFileExtensions[] = {
    u"pem",           u"key",      u"p8",      u"p12",    u"pfx",     u"pkcs12", u"jks",      u"jceks",  u"bks",
    u"keystore",      u"ppk",      u"ovpn",    u"keytab", u"pgpass",  u"kdb",    u"kdbx",     u"psafe3", u"1pif",
    u"agilekeychain", u"keychain", u"kwallet", u"wallet", u"tfstate", u"tfvars", u"htpasswd", u"secret", u"secrets",
    u"keys",          u"1pux"};
constexpr QStringView secretWords[] = {u"secret",     u"secrets",     u"password", u"passwords", u"passwd",
                                       u"passphrase", u"passphrases", u"apikey",   u"apikeys",   u"credentials"};
constexpr QStringView settingsExtensions[] = {u"yaml", u"yml", u"json", u"toml",       u"ini", u"conf",
                                              u"cfg",  u"cnf", u"xml",  u"properties", u"csv"};
/// What is written for others to read: code, and examples such as ".env.example".
constexpr QStringView sourceExtensions[] = {
    u"swift", u"m",    u"h",    u"mm",   u"c",      u"cc",      u"cpp",  u"hpp",     u"js",     u"mjs",      u"ts",
    u"tsx",   u"jsx",  u"py",   u"rb",   u"go",     u"rs",      u"java", u"kt",      u"cs",     u"php",      u"html",
    u"css",   u"md",   u"scss", u"vue",  u"svelte", u"dart",    u"less", u"sass",    u"erb",    u"lua",      u"scala",
    u"ex",    u"exs",  u"hs",   u"clj",  u"proto",  u"graphql", u"svg",  u"example", u"sample", u"template", u"dist",
    u"haml",  u"slim", u"heex", u"twig", u"hbs",    u"ejs",     u"pug",  u"tf"};

/// What opens an account or a wallet without its password, and what password managers export.
constexpr QStringView masterKeyNames[] = {u"recoverycodes",  u"backupcodes", u"recoverykey",     u"seedphrase",
                                          u"recoveryphrase", u"mnemonic",    u"bitwardenexport", u"lastpassexport"};

/// "prod-secrets.yaml" and "Passwords.txt", but not "secret-santa.txt".
static bool isNamedForSecrets(const QString &name, const QString &extension)
{
    static const Expression gap(u"[^a-z0-9]+");
    QString stem = name.section(u'.', 0, 0, QString::SectionSkipEmpty);
    stem.removeIf([](QChar c) { return c.unicode() > 'z' || !c.isLetterOrNumber(); });
    if (Text::isAmong(stem, secretWords) || Text::containsAny(stem, masterKeyNames))
        return true;
    return (name.startsWith(u'.') || Text::isAmong(extension, settingsExtensions))
        && std::ranges::any_of(name.split(gap), [](const QString &word) { return Text::isAmong(word, secretWords); });
}

static QString extensionOf(const QString &name)
{
    return name.contains(u'.') ? name.section(u'.', -1) : QString();
}

/// A shell's has every password that was ever typed. It is hidden, as ".zhistory" or in "~/.local/state/zsh".
static bool isHistory(const QString &name)
{
    return name.endsWith("history"_L1) || name.endsWith("histfile"_L1) || name.endsWith("hist"_L1);
}

/// Whether the name alone tells of a secret; that of a folder can, too.
static bool isSecretName(const QString &name)
{
    if (Text::isAmong(name, deniedBasenames)
        || (name.startsWith("com.corvanel.brillhaven"_L1) && name.endsWith(".plist"_L1)))
        return true;
    if (name.startsWith(u'.') && isHistory(name))
        return true;
    const QString extension = extensionOf(name);
    if (Text::isAmong(extension, keyFileExtensions))
        return true;
    if (Text::isAmong(extension, sourceExtensions))
        return false;
    const bool isKey = Text::startsWithAny(name, keyFileNames) && extension != "pub"_L1;
    return isKey || name.contains(".env"_L1);
}

/// Sources may well be called "auth", and lie in folders such as "controllers/passwords". What else lies there may be a
/// password that nothing names.
static bool isSecretFile(const QString &name, const QStringList &folders)
{
    const QString extension = extensionOf(name);
    const bool isSource = Text::isAmong(extension, sourceExtensions);
    if (!isSource
        && (isNamedForSecrets(name, extension) || Text::containsAny(name, {u"credential", u"token", u"auth"})))
        return true;
    return (!isSource || extension == "md"_L1)
        && std::ranges::any_of(folders, [](const QString &folder) { return isNamedForSecrets(folder, {}); });
}

static QString withoutCopyMark(const QString &name)
{
    static const Expression copyMark(uR"((?:~|\.(?:bak|old|orig|save|backup|swp))$)");
    return name.toLower().remove(copyMark);
}

bool HostWorkspaceTools::basenameIsSecret(const QString &name)
{
    const QString plain = withoutCopyMark(name);
    return isSecretName(plain) || isSecretFile(plain, {});
}

/// The folders that coding agents keep in the home folder, and the names that they and Brillhaven have among other
/// programs' settings and data.
struct AgentPlaces
{
    QStringList folders = CodingAgents::folderNames(), names = CodingAgents::sources() << u"brillhaven"_s;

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
    const auto profiles =
        std::ranges::find_if(components, [](const QString &name) { return Text::isAmong(name, profileRoots); });
    const qsizetype firstProfile = profiles - components.begin();
    for (qsizetype i = 0; i < components.size(); ++i) {
        const QString &name = components[i];
        const QString next = components.value(i + 1);
        const QString third = components.value(i + 2);
        const bool isTool = agents.names.contains(third);
        if (Text::isAmong(name, secretDirectoryNames) || (i > firstProfile && Text::isAmong(name, profileFiles)))
            return true;
        if (i == firstConfig && (Text::isAmong(next, secretConfigTools) || agents.names.contains(next)))
            return true;
        if (std::ranges::any_of(secretPairs, [&](const auto &pair) { return name == pair[0] && next == pair[1]; }))
            return true;
        if (name == "library"_L1
            && (Text::isAmong(next, {u"preferences", u"keychains"}) || (next == "application support"_L1 && isTool)))
            return true;
        if (name == ".local"_L1 && next == "share"_L1 && (isTool || Text::isAmong(third, keyringFolders)))
            return true;
    }
    return false;
}

ForbiddenPlaces::ForbiddenPlaces()
{
    const Folders &folders = Platform::current().folders;
    const QString data = BrillhavenAppSupport::applicationSupportDirectory();
    const QString realHome = HostWorkspaceTools::realPath(folders.home);
    m_home = realHome.toLower();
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
    addBelow(data, keyringFolders);
    if (const QString config = Paths::parent(folders.settings); config != folders.home)
        addBelow(config, secretConfigTools);
    m_places.removeDuplicates();
}

std::optional<QString> ForbiddenPlaces::secretPathReason(const QString &path) const
{
    const QString lower = QString(path).replace(u'\\', u'/').toLower();
    QStringList components = lower.split(u'/', Qt::SkipEmptyParts);
    const auto holdsPath = [&lower](QStringView folder) { return Paths::isWithin(lower, folder); };
    const QString blockedPath = "blocked path "_L1 + path;

    // "/etc/hosts" and "/proc/meminfo" are for everybody. In the folders beside them lie passwords.
    const bool isForAll = Text::isAmong(Paths::parent(lower), {u"/etc", u"/proc"}) && !QFileInfo(path).isDir();
    // The system reads a path only up to a zero.
    if (lower.contains(QChar::Null) || (!isForAll && std::ranges::any_of(deniedPrefixes, holdsPath))
        || passesSecretFolder(components))
        return blockedPath;
    const QString name = components.isEmpty() ? QString() : components.takeLast();
    const QString plain = withoutCopyMark(name);
    const bool isHidden = holdsPath(m_home) && lower.indexOf("/."_L1, m_home.size()) >= 0;
    const bool isSecretUnlessFolder = isSecretFile(plain, components) || (isHidden && isHistory(plain));
    if (isSecretName(plain) || (isSecretUnlessFolder && !QFileInfo(path).isDir()))
        return "blocked file "_L1 + name;
    return std::ranges::any_of(m_places, holdsPath) ? std::optional(blockedPath) : std::nullopt;
}

std::optional<QString> ForbiddenPlaces::deny(const QString &path) const
{
    if (path.isEmpty())
        return std::nullopt;
    if (const auto refusal = secretPathReason(path))
        return refusal;
    const QString real = HostWorkspaceTools::realPath(path);
    if (real.isEmpty())
        return "blocked path "_L1 + path;
    return real == path ? std::nullopt : secretPathReason(real);
}

QString ForbiddenPlaces::mentioned(const QStringList &names)
{
    constexpr qsizetype most = 8;
    const QString more = names.size() > most ? u" and %1 more"_s.arg(names.size() - most) : QString();
    return "as they may hold keys or passwords: "_L1 + names.first(std::min(most, names.size())).join(", "_L1) + more;
}
