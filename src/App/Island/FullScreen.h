#pragma once

struct Screen;

/// What has a whole screen, in front of all else there: an editor or a terminal is work, anything else counts as a film
/// or a presentation.
enum class FullScreen { None, Work, Film };

FullScreen fullScreenAt(const Screen &screen);
