#include "Platform/Linux/Terminals/TypingEcho.h"

#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Platform.h"

using namespace std::chrono_literals;

constexpr auto longestWay = 5s; // to another machine and back
constexpr auto drawingTime = 50ms;

TypingEcho::TypingEcho(const Platform &platform, const DesktopWindow &window) : m_words(window.id)
{
    for (const int pid : platform.processes->all()) {
        const auto seat = TerminalSeat::of({pid});
        if (seat && seat->leader == pid && seat->hostFamily().contains(window.ownerPid))
            std::ignore = m_tabs.emplace_back(*seat).watch();
    }
}

bool TypingEcho::comes(const std::function<bool()> &isLeftAlone)
{
    bool isShown = true; // where it is not read from the device itself, nobody can tell
    holdsWithin(longestWay, [&] {
        const auto reader = std::ranges::find_if(m_tabs, &TerminalDevice::wasRead);
        if (reader != m_tabs.end()) {
            const bool isAnswered = reader->hasAnswered();
            if (isAnswered)
                std::this_thread::sleep_for(drawingTime);
            isShown = reader->echoes() || (isAnswered && m_words.maySeem() && isLeftAlone());
        }
        return !isLeftAlone() || (reader != m_tabs.end() && isShown);
    });
    return isShown;
}
