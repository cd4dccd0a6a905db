#pragma once

#include "Platform/Linux/Children/Child.h"

#include <xcb/xcb.h>

#include <optional>

/// Cuts a line to the X server once its program has stood still too long, as after Ctrl+Z in its terminal or while
/// its memory is written to a file: the keys that it holds back there are missing everywhere.
class XStandstillLimit
{
public:
    explicit XStandstillLimit(xcb_connection_t *line, std::chrono::seconds longest = std::chrono::seconds(1));
    ~XStandstillLimit();
    Q_DISABLE_COPY_MOVE(XStandstillLimit)

    static constexpr std::chrono::milliseconds beat{200};
    /// Call it at every beat.
    void proveLife() const;

private:
    Descriptor m_life;
    std::optional<Child> m_watch; ///< stands outside of our session, so what stops us doesn't stop it
};
