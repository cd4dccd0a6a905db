/*
 * Solves the curve's x for its parameter, since x is the time, and then returns the y at that
 * parameter.
 */
#include "Island/Panel/PanelFrameMotion.h"

/// One coordinate of a cubic Bezier curve from 0 to 1.
static double bezier(double t, double first, double second)
{
    const double rest = 1 - t;
    return 3 * rest * rest * t * first + 3 * rest * t * t * second + t * t * t;
}

double PanelFrameMotion::unitProgress(double linear, Timing timing)
{
    if (linear <= 0)
        return 0;
    if (linear >= 1)
        return 1;
    const double x1 = timing == Timing::EaseInOut ? 0.42 : 0;
    double lower = 0;
    double upper = 1;
    // x only grows with the parameter, so 24 halvings close in on it to within 2^-24.
    for (int step = 0; step < 24; ++step) {
        const double middle = (lower + upper) / 2;
        (bezier(middle, x1, 0.58) < linear ? lower : upper) = middle;
    }
    return bezier((lower + upper) / 2, 0, 1);
}
