#pragma once

#include "Platform/Facilities/ScreenCapture.h"

/// Reads the X server's root window. Under Wayland that holds nothing, and there is no picture.
class XScreenCapture : public ScreenCapture
{
public:
    Result<QImage, QString> picture(const QRect &area, Pointer pointer) const override;
};
