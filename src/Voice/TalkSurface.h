#pragma once

/// Where a talk turn is shown. `HudFinishing`: the user has spoken, and the HUD waits for the reply's end.
enum class TalkSurface { Island, Hud, HudFinishing };
