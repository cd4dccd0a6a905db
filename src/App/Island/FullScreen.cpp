#include "App/Island/FullScreen.h"

#include "Dictation/Input/InsertTargetPolicy.h"
#include "Platform/Platform.h"
#include "Windows/Tiling/ManagedWindow.h"

FullScreen fullScreenAt(const Screen &screen)
{
    const Platform &platform = Platform::current();
    const auto window = platform.windows->fullScreenAt(platform.screens->toQt(screen.frame));
    if (!window)
        return FullScreen::None;
    const QList<ManagedWindow> terminals = ManagedWindow::all(*platform.windows, *platform.processes);
    const bool isTerminal = std::ranges::any_of(
        terminals, [&window](const ManagedWindow &terminal) { return terminal.window.id == window->id; });
    return isTerminal || InsertTargetPolicy::looksLikeCodeEditor(window->ownerName) ? FullScreen::Work
                                                                                    : FullScreen::Film;
}
