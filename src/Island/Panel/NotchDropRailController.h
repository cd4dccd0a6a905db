#pragma once

#include "Platform/Facilities/Screens.h"

/// Knows where a drag of files would count as aimed at the island. Nothing arms it, so no drag is accepted.
class NotchDropRailController
{
public:
    enum class Island { Collapsed, Expanded };

    static NotchDropRailController &shared();

    const Frame &dropRect() const { return m_dropRect; }
    bool isArmed() const { return m_isArmed; }
    void detach() { m_isArmed = false; }

    void updateDropBounds(const Frame &panel, Island island, double notchWidth);
    /// While there is no panel: from its last frame if it had one, else from the screen.
    void recalculateDropBounds(const Frame &lastPanel, const Screen &screen);

private:
    Frame m_dropRect;
    bool m_isArmed = false;
};
