#pragma once

#include <optional>

class Platform;
enum class PasswordPrompt;
struct DesktopWindow;

/// A prompt that reads a password: it doesn't show what is typed, or shows a star for each letter.
namespace HiddenPrompt {

/// Whether the keys of this window go to one. Perhaps, where that can't be told from one in another tab. While any waits,
/// tabs may show another title for a moment. Never on the main thread.
PasswordPrompt in(const Platform &platform, const DesktopWindow &window);
/// Its session's leader, if that can be told.
std::optional<int> frontTab(const Platform &platform, const DesktopWindow &window);

} // namespace HiddenPrompt
