/*
 * Picks the screen for the island, and writes a screen's frame as text.
 */
#include "Island/ScreenDetector.h"

#include <QLocale>

#include <algorithm>

using namespace Qt::StringLiterals;

bool ScreenDetector::hasNotch(const Screen &screen)
{
    return screen.topLeftArea || screen.topRightArea;
}

Screen ScreenDetector::preferredScreen(const Screens &screens)
{
    const QList<Screen> all = screens.all();
    const auto notched = std::ranges::find_if(all, hasNotch);
    // In an empty list, `value(0)` gives a default screen, where `first()` would be invalid.
    return notched != all.end() ? *notched : all.value(0);
}

static QString decimal(double number)
{
    // The shortest form of a whole number has no point, so 1512 gets its ".0" here.
    const QString text = QString::number(number, 'f', QLocale::FloatingPointShortest);
    return text.contains(u'.') ? text : text + ".0"_L1;
}

QString ScreenDetector::signature(const Screen &screen)
{
    const auto &[x, y, width, height] = screen.frame;
    return u"%1,%2,%3x%4"_s.arg(decimal(x), decimal(y), decimal(width), decimal(height));
}
