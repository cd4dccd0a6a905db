#pragma once

class Platform;
struct DesktopWindow;

/// A prompt that reads a password: it doesn't show what is typed, or shows a star for each letter.
namespace HiddenPrompt {

/// Whether the keys of this window go to one. Where that can't be told from one in another tab, they do. While any waits,
/// tabs may show another title for a moment. Never on the main thread.
bool isIn(const Platform &platform, const DesktopWindow &window);

} // namespace HiddenPrompt
