#pragma once

/// The desktop's page for sound devices.
namespace SoundSettings {

/// Blocks. False if none of the known ones is installed.
bool open();

} // namespace SoundSettings
