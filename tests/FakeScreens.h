/*
 * Holds a list of screens and a pointer position for the test to set; replacing the list announces
 * it.
 */
#pragma once

#include "Platform/Facilities/Screens.h"

#include <utility>

/// The screens that a test lists, the main one first.
class FakeScreens : public Screens
{
public:
    explicit FakeScreens(QList<Screen> screens) : m_screens(std::move(screens)) {}
    QList<Screen> all() const override { return m_screens; }

    // Empty until a test sets it; setting it emits nothing.
    std::optional<QPointF> pointerPlace;
    std::optional<QPointF> pointer() const override { return pointerPlace; }

    void change(QList<Screen> screens)
    {
        // Stored before the signal, so listeners that call all() get the new list.
        m_screens = std::move(screens);
        Q_EMIT changed();
    }

private:
    QList<Screen> m_screens;
};
