/*
 * Sorts whatever fills the given screen into a film, work (a window ManagedWindow recognises, or a
 * code editor) or nothing, which IslandState uses to keep itself shut over films.
 */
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
    const bool isWork =
        ManagedWindow::of(*window, *platform.processes) || InsertTargetPolicy::looksLikeCodeEditor(window->ownerName);
    return isWork ? FullScreen::Work : FullScreen::Film;
}
