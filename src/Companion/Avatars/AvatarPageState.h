#pragma once

#include <QString>

struct AvatarFraming
{
    double zoom = 1, offsetX = 0, offsetY = 0, yaw = 0, pitch = 0, roll = 0;
    bool compact = false; ///< a small round face

    QString key() const;
};

/// All that a page is to show.
struct AvatarPageState
{
    QString intern; ///< the model
    QString event;
    QString status;
    QString anim;
    double lipSync = 0;
    AvatarFraming framing;
    bool isStill = false; ///< it takes its poses at once, and makes no gestures

    QString json() const;
    /// Equal for states that differ too little to be sent. The mouth is no part of it.
    QString key() const;
};
