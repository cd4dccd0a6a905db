#pragma once

/// The pixels of the screens.
class ScreenCapture
{
public:
    virtual ~ScreenCapture() = default;
};
