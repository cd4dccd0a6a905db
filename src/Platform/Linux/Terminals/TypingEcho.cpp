/*
 * Finds out whether typed text shows up in the window it goes to. The constructor starts to watch
 * terminals whose leader's host family includes the window's owner. `comes()` then polls
 * `isSeen()`, which looks for the tab that was read and goes by its echo, or else by the words in
 * the window.
 */
#include "Platform/Linux/Terminals/TypingEcho.h"

#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;

constexpr auto longestWay = 5s; // to another machine and back
constexpr auto drawingTime = 50ms;

TypingEcho::TypingEcho(const Platform &platform, const DesktopWindow &window, qsizetype letters)
    : m_isInFront(platform.windows->active() == window.id), m_words(window.id, letters)
{
    // Only the leader's own entry adds a seat, so other processes on the same terminal give no
    // second tab.
    for (const int pid : platform.processes->all()) {
        const auto seat = TerminalSeat::of({pid});
        if (seat && seat->leader == pid && seat->hostFamily().contains(window.ownerPid))
            std::ignore = m_tabs.emplace_back(*seat).device.watch();
    }
}

std::optional<bool> TypingEcho::isSeen(const std::function<bool()> &isLeftAlone)
{
    const auto reader = std::ranges::find_if(m_tabs, [](Tab &tab) { return tab.device.wasRead(); });
    if (!m_tabs.empty()) {
        // Nobody has read yet: no answer, so `comes()` goes on polling.
        if (reader == m_tabs.end())
            return {};
        if (reader->echoes || !reader->device.hasAnswered())
            return reader->echoes;
    }
    std::this_thread::sleep_for(drawingTime);
    return (!m_isInFront || m_words.maySeem()) && isLeftAlone();
}

bool TypingEcho::comes(const std::function<bool()> &isLeftAlone)
{
    if (!m_tabs.empty() && std::ranges::all_of(m_tabs, &Tab::echoes))
        return true; // a whole line may be read only at its end
    std::optional<bool> isShown;
    holdsWithin(longestWay, [&] {
        isShown = isSeen(isLeftAlone);
        return isShown == true || !isLeftAlone();
    });
    return isShown.value_or(true); // some programs read their terminal by a way that can't be watched
}
