#include "Dictation/Input/InsertTargetPolicy.h"

#include "Platform/Text.h"

constexpr QStringView terminalBundleIDs[] = {u"com.apple.Terminal",
                                             u"com.googlecode.iterm2",
                                             u"org.alacritty",
                                             u"io.alacritty",
                                             u"com.github.ghostty",
                                             u"dev.warp.Warp-Stable",
                                             u"dev.warp.Warp",
                                             u"co.zeit.hyper",
                                             u"org.tabby",
                                             u"com.cmuxterm.app",
                                             u"kitty",
                                             u"org.wezfurlong.wezterm",
                                             u"com.mitchellh.ghostty",
                                             u"kaku"};
constexpr QStringView terminalNameHints[] = {u"terminal", u"iterm", u"kitty", u"alacritty", u"wezterm", u"warp",
                                             u"ghostty",  u"hyper", u"tabby", u"cmux",      u"kaku"};
constexpr QStringView browserBundleIDs[] = {u"com.apple.Safari",          u"com.apple.SafariTechnologyPreview",
                                            u"com.google.Chrome",         u"com.google.Chrome.canary",
                                            u"com.google.Chrome.beta",    u"com.google.Chrome.dev",
                                            u"org.mozilla.firefox",       u"org.mozilla.firefoxdeveloperedition",
                                            u"org.mozilla.nightly",       u"company.thebrowser.Browser",
                                            u"company.thebrowser.dia",    u"com.brave.Browser",
                                            u"com.microsoft.edgemac",     u"com.microsoft.edgemac.beta",
                                            u"com.operasoftware.Opera",   u"com.vivaldi.Vivaldi",
                                            u"com.kagi.kagimacOS",        u"com.apple.MobileSafari",
                                            u"org.chromium.Chromium",     u"com.duckduckgo.macos.browser",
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
    if (Text::isAmong(bundleID, terminalBundleIDs)
        || Text::containsAny(
            identifier,
            {u"terminal", u"iterm", u"kitty", u"alacritty", u"wezterm", u"warp", u"ghostty", u"cmux", u"tabby"}))
        return true;
    return !Text::containsAny(name, {u"cursor", u"code", u"visual studio"})
        && Text::containsAny(name, terminalNameHints);
}

bool InsertTargetPolicy::looksLikeBrowser(const QString &bundleID, const QString &localizedName)
{
    return Text::isAmong(bundleID, browserBundleIDs)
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
