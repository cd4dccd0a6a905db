#pragma once

#include "Platform/Facilities/Windows.h"

#include <QImage>

/// Looks for words in a window that were not seen there when this began.
class NewWords
{
public:
    explicit NewWords(WindowId window) : m_window(window), m_before(picture()) {}

    /// Also where the desktop lets nobody look.
    bool maySeem() const;

    /// The stars of a password are all alike, and a clock changes less.
    static bool areIn(const QImage &before, const QImage &after);

private:
    QImage picture() const;

    const WindowId m_window;
    const QImage m_before;
};
