#pragma once

#include "Platform/Facilities/Windows.h"

#include <QImage>

/// Looks for words of that many letters in a window that were not seen there when this began.
class NewWords
{
public:
    NewWords(WindowId window, qsizetype letters) : m_window(window), m_letters(letters), m_before(picture()) {}

    /// Also where the desktop lets nobody look.
    bool maySeem() const;

    /// The stars of a password are all alike, and a clock changes less.
    static bool areIn(const QImage &before, const QImage &after, qsizetype letters);

private:
    QImage picture() const;

    const WindowId m_window;
    const qsizetype m_letters;
    const QImage m_before;
};
