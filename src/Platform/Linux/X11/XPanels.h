#pragma once

#include <QRect>

class XConnection;

/// What the desktop's panels leave free of a screen, both in pixels. Qt knows that only while there is one screen.
QRect withoutPanels(XConnection &x, const QRect &screen);
