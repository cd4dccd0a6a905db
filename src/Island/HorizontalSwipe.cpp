/*
 * Adds up scroll steps until the sideways travel is long enough and clearly exceeds the vertical
 * one, then reports a direction and rests. The times passed in must come from one clock that
 * doesn't run backwards.
 */
#include "Island/HorizontalSwipe.h"

#include <cmath>
#include <utility>

using namespace std::chrono_literals;

constexpr double swipeLength = 55;
constexpr auto restAfterSwipe = 500ms;
/// Wheels, and touchpads under X11, don't tell where a gesture begins. A pause of this length does.
constexpr auto pauseBetweenGestures = 300ms;

std::optional<HorizontalSwipe::Direction> HorizontalSwipe::scroll(QPointF delta, Qt::ScrollPhase phase,
                                                                  std::chrono::milliseconds now)
{
    // A new gesture also forgets the rest after the last swipe.
    if (phase == Qt::ScrollBegin || (phase == Qt::NoScrollPhase && now - m_scrolledAt > pauseBetweenGestures))
        *this = {};
    m_scrolledAt = now;
    const bool isResting = m_firedAt && now - *m_firedAt < restAfterSwipe;
    if (phase == Qt::ScrollMomentum || isResting || (std::abs(delta.x()) <= 0.01 && std::abs(delta.y()) <= 0.01))
        return {};

    m_travel += delta;
    const double across = std::abs(m_travel.x());
    const double down = std::abs(m_travel.y());
    // With 60 across, less than about 44 down still makes a swipe.
    if (across >= swipeLength && down * 1.35 < across) {
        m_firedAt = now;
        return std::exchange(m_travel, {}).x() < 0 ? Direction::Forward : Direction::Backward;
    }
    // Shrinks the sideways travel at each further step, so a slanted scroll hardly adds up to a
    // swipe.
    if (down > 24)
        m_travel.rx() *= 0.35;
    return {};
}
