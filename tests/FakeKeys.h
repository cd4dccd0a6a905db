#pragma once

#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"

/// A keyboard that the test presses.
class FakeKeys : public Keys
{
public:
    static FakeKeys &installIn(Platform &platform) { return static_cast<FakeKeys &>(*(platform.keys = std::make_unique<FakeKeys>())); }

    /// True if the press is kept from our own windows.
    bool press(KeyCode code) { return report(code, Stroke::Down, ++m_time); }
    void repeat(KeyCode code) { report(code, Stroke::Repeat, ++m_time); }
    void release(KeyCode code) { report(code, Stroke::Up, ++m_time); }
    bool tap(KeyCode code)
    {
        const bool isSwallowed = press(code);
        release(code);
        return isSwallowed;
    }

private:
    double m_time = 0;
};
