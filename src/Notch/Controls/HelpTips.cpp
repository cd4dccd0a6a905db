/*
 * Picks the item whose help tip is shown and works out where the tip fits. Requests and
 * withdrawals go through startOver, which hides the current tip and begins a new wait of 600 ms,
 * after which explain announces an item. m_requests keeps the items that still ask, in the order
 * they asked. The placing methods are static and touch none of this state.
 */
#include "Notch/Controls/HelpTips.h"

#include "Notch/Window/OverlayView.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// The list must not be empty. An item counts as within the last one if its centre lies there, so a
// button of 20 by 20 on a card of 300 by 100 wins even if the card asked later.
static QQuickItem *smallestWithinLast(const QList<QQuickItem *> &items)
{
    const auto area = [](const QQuickItem *item) { return item->width() * item->height(); };
    const QQuickItem *last = items.constLast();
    QQuickItem *smallest = items.constLast();
    for (QQuickItem *item : items) {
        if (area(item) < area(smallest) && last->contains(last->mapFromItem(item, item->boundingRect().center())))
            smallest = item;
    }
    return smallest;
}

QVariantMap HelpTips::marginsOffScreen(QQuickItem *item)
{
    const auto *window = item ? qobject_cast<OverlayView *>(item->window()) : nullptr;
    const QMargins off = window ? window->marginsOffScreen() : QMargins();
    return {{u"left"_s, off.left()}, {u"top"_s, off.top()}, {u"right"_s, off.right()}, {u"bottom"_s, off.bottom()}};
}

/// Collects the places of controls and texts. A web view among them has no type information, which the sanitizer would
/// report.
[[clang::no_sanitize("vptr")]] static void collectPlaces(QQuickItem *item, QList<QRectF> &places)
{
    if (!item->isVisible())
        return;
    if ((item->activeFocusOnTab() && item->isEnabled()) || item->inherits("QQuickText"))
        places << item->mapRectToScene(item->boundingRect());
    for (QQuickItem *child : item->childItems())
        collectPlaces(child, places);
}

QPointF HelpTips::placeFor(QSizeF tip, QQuickItem *item)
{
    constexpr double gap = 6;
    const auto *window = qobject_cast<OverlayView *>(item->window());
    const QRectF screen =
        QRectF({}, item->window()->size()).marginsRemoved(window ? window->marginsOffScreen() : QMargins());
    const QRectF own = item->mapRectToScene(item->boundingRect());
    QList<QRectF> neighbours;
    collectPlaces(item->window()->contentItem(), neighbours);

    const double centred = own.center().x() - tip.width() / 2;
    const double level = own.center().y() - tip.height() / 2;
    const QPointF corners[] = {{centred, own.bottom() + gap},
                               {centred, own.top() - gap - tip.height()},
                               {own.right() + gap, level},
                               {own.left() - gap - tip.width(), level}};
    const auto covered = [&](const QPointF &corner) {
        const auto area = [](const QRectF &rect) { return rect.width() * rect.height(); };
        const QRectF place(corner, tip);
        // outside the screen, the tip would be pushed back onto the item
        double sum = 100 * (area(place) - area(place & screen));
        // A neighbour that contains the item is the item itself or something around it, and costs
        // nothing to cover.
        for (const QRectF &neighbour : neighbours)
            sum += neighbour.contains(own) ? 0 : area(place & neighbour);
        return sum;
    };
    // On a tie the first corner wins: below, above, right, then left. An item of 40 by 20 at (100,
    // 50) with a tip of 80 by 24 has its place below at (80, 76), which gives (120, 76) in the
    // scene.
    const QPointF best = *std::ranges::min_element(corners, {}, covered);
    return item->mapFromScene(best + QPointF(tip.width() / 2, 0));
}

void HelpTips::request(QQuickItem *item)
{
    m_requests << item;
    // The list holds plain pointers, so a destroyed item has to leave it.
    connect(item, &QObject::destroyed, this, [this, item] { withdraw(item); });
    startOver();
}

void HelpTips::withdraw(QQuickItem *item)
{
    if (m_requests.removeAll(item) == 0)
        return;
    disconnect(item, &QObject::destroyed, this, nullptr);
    startOver();
}

void HelpTips::dismiss()
{
    ++m_round;
    explain(nullptr);
}

void HelpTips::startOver()
{
    dismiss();
    Platform::current().clock->after(600ms, this, [this, round = m_round] {
        // Requests at 0 ms and 300 ms each raise m_round, so the first wait ends without effect
        // and the second shows its tip at 900 ms.
        if (round == m_round && !m_requests.isEmpty())
            explain(smallestWithinLast(m_requests));
    });
}

void HelpTips::explain(QQuickItem *item)
{
    if (std::exchange(m_explained, item) != item)
        Q_EMIT explainedChanged();
}

#include "moc_HelpTips.cpp"
