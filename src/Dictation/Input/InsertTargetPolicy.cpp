#include "Dictation/Input/InsertTargetPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr QStringView terminals[] = {u"terminal", u"iterm", u"kitty", u"alacritty", u"wezterm", u"warp",
                                     u"ghostty",  u"hyper", u"tabby", u"cmux",      u"kaku"};
constexpr QStringView codeEditors[] = {u"cursor",       u"code",          u"codium",   u"sublime",   u"jetbrains",
                                       u"intellij",     u"pycharm",       u"webstorm", u"phpstorm",  u"clion",
                                       u"goland",       u"zed",           u"vim",      u"emacs",     u"kde.kate",
                                       u"kdevelop",     u"gnome.builder", u"geany",    u"qtcreator", u"android-studio",
                                       u"androidstudio"};
/// Identifiers without a word that tells of a browser.
constexpr QStringView otherBrowsers[] = {u"org.mozilla.nightly",       u"com.kagi.kagimacOS",
                                         u"com.sigmaos.sigmaos.macos", u"app.zen-browser.zen",
                                         u"com.openai.chat",           u"com.anthropic.claudefordesktop",
                                         u"com.t3tools.t3code"};
constexpr QStringView browserNameHints[] = {u"safari",     u"chrome",  u"firefox",     u"arc",   u"brave",
                                            u"edge",       u"opera",   u"vivaldi",     u"orion", u"chromium",
                                            u"duckduckgo", u"sigmaos", u"zen browser", u"dia"};
constexpr QStringView clipboardPasteHints[] = {
    u"slack",    u"discord",   u"notion", u"figma",    u"linear",          u"spotify", u"zoom",     u"teams", u"webex",
    u"whatsapp", u"telegram",  u"signal", u"obsidian", u"craft",           u"coda",    u"airtable", u"asana", u"trello",
    u"clickup",  u"todesktop", u"vscode", u"cursor",   u"libreoffice-calc"};
constexpr QStringView machineViewers[] = {
    u"remmina",     u"vnc",          u"freerdp",       u"rdesktop",    u"krdc",       u"vinagre",  u"gnome.connections",
    u"virt-viewer", u"virt-manager", u"remote-viewer", u"gnome.boxes", u"virtualbox", u"vmware",   u"qemu",
    u"anydesk",     u"teamviewer",   u"rustdesk",      u"parsec",      u"wfica",      u"nxplayer", u"x2goclient"};

bool InsertTargetPolicy::looksLikeTerminal(const QString &bundleID, const QString &localizedName)
{
    const QString identifier = bundleID.toLower(), name = localizedName.toLower();
    if (bundleID == u"com.apple.dt.Xcode"
        || Text::containsAny(identifier, {u"todesktop", u"vscode", u"cursor", u"visualstudiocode"}))
        return false;
    return Text::containsAny(identifier, terminals)
        || (!Text::containsAny(name, {u"cursor", u"code", u"visual studio"}) && Text::containsAny(name, terminals));
}

bool InsertTargetPolicy::looksLikeCodeEditor(const QString &bundleID)
{
    // "org.codeberg.dnkl.foot" is a terminal, in spite of the "code" in its address.
    return Text::containsAny(bundleID.toLower().remove("codeberg"_L1), codeEditors);
}

bool InsertTargetPolicy::looksLikeBrowser(const QString &bundleID, const QString &localizedName)
{
    return Text::isAmong(bundleID, otherBrowsers)
        || Text::containsAny(bundleID.toLower(),
                             {u"safari", u"chrome", u"firefox", u"brave", u"edgemac", u"chromium", u"thebrowser",
                              u"opera", u"vivaldi", u"orion", u"duckduckgo"})
        || Text::containsAny(localizedName.toLower(), browserNameHints);
}

bool InsertTargetPolicy::prefersClipboardPaste(const QString &bundleID, const QString &localizedName)
{
    return looksLikeBrowser(bundleID, localizedName) || Text::containsAny(bundleID.toLower(), clipboardPasteHints);
}

bool InsertTargetPolicy::showsOtherMachine(const QString &bundleID, const QString &localizedName)
{
    return Text::containsAny(bundleID.toLower(), machineViewers)
        || Text::containsAny(localizedName.toLower(), machineViewers);
}
