#include "Notch/Controls/HelpTips.h"

#include "Platform/Platform.h"

using namespace std::chrono_literals;

void HelpTips::request(QQuickItem *item)
{
    m_requests << item;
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

void HelpTips::startOver()
{
    explain(nullptr);
    Platform::current().clock->after(600ms, this, [this, round = ++m_round] {
        if (round == m_round && !m_requests.isEmpty())
            explain(std::ranges::min(m_requests, {}, [](QQuickItem *item) { return item->width() * item->height(); }));
    });
}

void HelpTips::explain(QQuickItem *item)
{
    if (std::exchange(m_explained, item) != item)
        Q_EMIT explainedChanged();
}

#include "moc_HelpTips.cpp"
