#pragma once

/// The desktop's page for sound devices.
namespace SoundSettings {

/// Blocks. False if no known settings program is installed.
bool open();

} // namespace SoundSettings
