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
    bool isStill = false; ///< motion is reduced: poses change at once, and there are no gestures

    QString json() const;
    /// States with the same key differ too little to be sent again. The mouth is left out.
    QString key() const;
};
