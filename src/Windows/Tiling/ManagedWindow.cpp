#include "Windows/Tiling/ManagedWindow.h"

#include "Platform/Facilities/Processes.h"
#include "Platform/Text.h"

using enum ManagedWindow::Tabs;

namespace {

constexpr struct Program
{
    QStringView executable, name;
    ManagedWindow::Tabs tabs;
} programs[] = {
    {u"gnome-terminal-server", u"Terminal", Detachable},
    {u"konsole", u"Konsole", Detachable},
    {u"xfce4-terminal", u"Xfce Terminal", Fixed},
    {u"mate-terminal", u"MATE Terminal", Fixed},
    {u"lxterminal", u"LXTerminal", Fixed},
    {u"qterminal", u"QTerminal", Fixed},
    {u"terminator", u"Terminator", Fixed},
    {u"kgx", u"Console", Fixed},
    {u"ptyxis", u"Ptyxis", Fixed},
    {u"tilix", u"Tilix", Fixed},
    {u"ghostty", u"Ghostty", Fixed},
    {u"wezterm-gui", u"WezTerm", Fixed},
    {u"kitty", u"Kitty", Fixed},
    {u"warp", u"Warp", Fixed},
    {u"hyper", u"Hyper", Fixed},
    {u"tabby", u"Tabby", Fixed},
    {u"alacritty", u"Alacritty", None},
    {u"xterm", u"xterm", None},
    {u"urxvt", u"urxvt", None},
    {u"st", u"st", None},
};

bool isLikelyTerminalName(const QString &name)
{
    return Text::containsAny(name.toLower(),
                             {u"terminal", u"iterm", u"ghostty", u"warp", u"kitty", u"wezterm", u"alacritty"});
}

} // namespace

std::optional<ManagedWindow> ManagedWindow::of(const DesktopWindow &window, const Processes &processes)
{
    if (window.layer != 0 || window.isDialog)
        return std::nullopt;
    const QString executable = processes.executable(window.ownerPid).section(u'/', -1);
    // On some systems xterm runs with rights of its own, and its executable can't be read. So the window's class counts
    // too.
    const auto *known = std::ranges::find_if(programs, [&](const Program &program) {
        return program.executable == executable
            || program.executable.compare(window.ownerName, Qt::CaseInsensitive) == 0;
    });
    if (known != std::end(programs))
        return ManagedWindow{window, known->name.toString(), known->tabs};
    return isLikelyTerminalName(window.ownerName) ? std::optional(ManagedWindow{window, window.ownerName, None, false})
                                                  : std::nullopt;
}

QList<ManagedWindow> ManagedWindow::all(const Windows &windows, const Processes &processes)
{
    QList<ManagedWindow> found;
    for (const DesktopWindow &window : windows.onScreen()) {
        if (const auto terminal = of(window, processes))
            found << *terminal;
    }
    return found;
}
