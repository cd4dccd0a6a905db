#pragma once

#include "Platform/Facilities/Clock.h"
#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"

#include <QHash>

#include <algorithm>

/// A keyboard that the test presses.
class FakeKeys : public Keys
{
public:
    explicit FakeKeys(const Clock &clock) : m_clock(clock) {}
    static FakeKeys &installIn(Platform &platform)
    {
        return static_cast<FakeKeys &>(*(platform.keys = std::make_unique<FakeKeys>(*platform.clock)));
    }

    /// True if the press is kept from the program's own windows.
    bool press(KeyCode code) { return report(code, Stroke::Down, time()); }
    void repeat(KeyCode code) { report(code, Stroke::Repeat, time()); }
    void release(KeyCode code) { report(code, Stroke::Up, time()); }
    bool tap(KeyCode code)
    {
        const bool isSwallowed = press(code);
        release(code);
        return isSwallowed;
    }

    /// Whether other programs don't get it.
    bool isKept(KeyCode code) const
    {
        return std::ranges::any_of(m_kept, [code](const QList<KeyCode> &keys) { return keys.contains(code); });
    }
    void keep(const void *owner, const QList<KeyCode> &keys) override { m_kept.insert(owner, keys); }

    /// How much later it is for the keyboard than for the program, which has been busy.
    Clock::Duration ahead{};
    /// Strokes that the program has yet to hear of.
    std::function<void()> unread;

    void catchUp() override
    {
        if (const auto strokes = std::exchange(unread, {}))
            strokes();
    }

private:
    /// No two strokes have the same.
    double time() { return std::chrono::duration<double>(m_clock.elapsed() + ahead).count() + ++m_strokes * 1e-6; }

    const Clock &m_clock;
    QHash<const void *, QList<KeyCode>> m_kept;
    int m_strokes = 0;
};
