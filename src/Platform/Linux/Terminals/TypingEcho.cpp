#include "Platform/Linux/Terminals/TypingEcho.h"

#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;

constexpr auto longestWay = 5s; // to another machine and back
constexpr auto drawingTime = 50ms;

TypingEcho::TypingEcho(const Platform &platform, const DesktopWindow &window)
    : m_isInFront(platform.windows->active() == window.id), m_words(window.id)
{
    for (const int pid : platform.processes->all()) {
        const auto seat = TerminalSeat::of({pid});
        if (seat && seat->leader == pid && seat->hostFamily().contains(window.ownerPid))
            std::ignore = m_tabs.emplace_back(*seat).watch();
    }
}

std::optional<bool> TypingEcho::isSeen()
{
    const auto reader = std::ranges::find_if(m_tabs, &TerminalDevice::wasRead);
    if (!m_tabs.empty()) {
        if (reader == m_tabs.end())
            return {};
        if (reader->echoes() || !reader->hasAnswered())
            return reader->echoes();
    }
    std::this_thread::sleep_for(drawingTime);
    return !m_isInFront || m_words.maySeem();
}

bool TypingEcho::comes(const std::function<bool()> &isLeftAlone)
{
    std::optional<bool> isShown;
    holdsWithin(longestWay, [&] {
        isShown = isSeen();
        if (!isLeftAlone())
            isShown = isShown ? std::optional(false) : std::nullopt;
        return !isLeftAlone() || isShown == true;
    });
    return isShown.value_or(true); // some programs read their terminal by a way that can't be watched
}
