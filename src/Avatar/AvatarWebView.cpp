/*
 * Shows the pool's shared page for a slot inside this item, and keeps that page's state up to
 * date. Changes of properties, size, visibility, window, pool, motion setting or speech level lead
 * to refreshSoon, which gathers them into one refresh. That fetches the page, decides whether a
 * still is needed, pushes what has changed and then attaches the page. Several views may want the
 * same page: a shown one takes it over, and one that isn't shown leaves it to its host.
 */
#include "Avatar/AvatarWebView.h"

#include "Companion/Avatars/AvatarScripts.h"
#include "Companion/Avatars/AvatarWebViewPool.h"
#include "Platform/Facilities/ReducedMotion.h"
#include "Platform/Platform.h"
#include "Settings/Avatars/AvatarModelCatalog.h"
#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include <QQuickWindow>

using namespace std::chrono_literals;

constexpr double leastRoundSide = 8;
constexpr double smallestLipChange = 0.015;

AvatarWebView::AvatarWebView() : m_pool(AvatarWebViewPool::shared()), m_clock(*Platform::current().clock)
{
    connect(this, &AvatarWebView::changed, this, &AvatarWebView::refreshSoon);
    connect(this, &QQuickItem::visibleChanged, this, &AvatarWebView::refreshSoon);
    connect(&m_pool, &AvatarWebViewPool::pagesChanged, this, &AvatarWebView::refreshSoon);
    connect(&ReducedMotion::shared(), &ReducedMotion::isOnChanged, this, &AvatarWebView::refreshSoon);
    connect(&SpeechLevelsStore::shared(), &SpeechLevelsStore::lipSyncLevelChanged, this, [this] {
        if (m_followsSpeech && isShown())
            refreshSoon();
    });
    // The item follows the visibility of its present window only, so the link to the former one is
    // cut first.
    connect(this, &QQuickItem::windowChanged, this, [this](QQuickWindow *window) {
        disconnect(m_windowShown);
        if (window)
            m_windowShown = connect(window, &QWindow::visibleChanged, this, &AvatarWebView::refreshSoon);
        refreshSoon();
    });
}

AvatarWebView::~AvatarWebView()
{
    // the item leaves its window only later, when this part of it no longer exists
    disconnect(this, nullptr, this, nullptr);
    // A page that another view hosts by now is not parked here, or it would vanish from that view.
    if (!m_page || (m_page->host() && m_page->host() != this))
        return;
    m_pool.park(slot());
    if (slot() == AvatarSlot::Settings)
        m_pool.setSettingsPreviewMounted(false);
}

void AvatarWebView::componentComplete()
{
    QQuickItem::componentComplete();
    refreshSoon();
}

void AvatarWebView::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() != before.size())
        refreshSoon();
}

QString AvatarWebView::stillModel() const
{
    return AvatarModelCatalog::isImported(m_intern) ? QString(AvatarModelCatalog::defaultModel) : m_intern;
}

bool AvatarWebView::isShown() const
{
    // A compact view counts as shown from 8 units on its shorter side, a card from the page's own
    // least side.
    const double leastSide = m_compact ? leastRoundSide : AvatarPage::leastCardSide;
    return isVisible() && window() && window()->isVisible() && std::min(width(), height()) >= leastSide;
}

/// Refreshes once for all properties that change together.
void AvatarWebView::refreshSoon()
{
    if (!m_refresh.isWaiting())
        m_refresh.start(m_clock, {}, [this] { refresh(); });
}

void AvatarWebView::refresh()
{
    // A view that isn't shown starts no page, but tells a page that exists which model to load.
    AvatarPage *page = isShown() || m_pool.hasPage(slot()) ? m_pool.webView(slot()) : nullptr;
    // Another page knows nothing of what was sent before, so the remembered keys are cleared. The
    // level -1 differs from any real one, so even a silent 0 is sent.
    if (std::exchange(m_page, page) != page) {
        m_lastStateKey.clear();
        m_lastFramingKey.clear();
        m_lastLipSyncPush = -1;
    }
    const bool isBlank = m_pool.isBlank(slot());
    // A blank page is covered only if the still shows the same model. An imported model has the
    // default one's still, which would be the wrong face.
    const bool needsStill = m_pool.needsStill(slot()) || (isBlank && m_intern == stillModel());
    if (isBlank != m_isBlank || needsStill != m_needsStill) {
        m_isBlank = isBlank;
        m_needsStill = needsStill;
        Q_EMIT contentChanged();
    }
    const bool isAnothers = page && page->host() && page->host() != this;
    if (!page || (isAnothers && !isShown()))
        return;
    // The other view has pushed its own state into this page, so this view's keys no longer say
    // what the page shows.
    if (isAnothers)
        m_lastStateKey = m_lastFramingKey = QString();
    // Pushed before attaching, so that a page taken from another view is sent this view's state
    // before it appears here.
    push();
    attach();
}

void AvatarWebView::attach()
{
    // Without a visible window the page goes back to the pool. In a visible one, a hidden or too
    // small view keeps its page in place and only freezes it.
    if (!window() || !window()->isVisible())
        return m_pool.park(slot());
    if (!isShown())
        return m_pool.setFreeze(AvatarFreezeReason::Parked, true, slot());

    // A compact page is the largest centred square: an item of 100×60 gives a side of 60 at (20,
    // 0). A card has a fixed size at the origin, whatever the item's size.
    const double side = std::min(width(), height());
    const QRectF frame =
        m_compact ? QRectF((width() - side) / 2, (height() - side) / 2, side, side) : QRectF({}, AvatarPage::cardSize);
    if (m_page->host() != this || m_page->frame() != frame) {
        m_page->setFrame(frame);
        m_page->setHost(this);
        // once for several changes of size in a row
        m_pendingWake.start(m_clock, m_compact ? 80ms : 0ms, [this] { wake(); });
    }
    if (slot() == AvatarSlot::Settings)
        m_pool.setSettingsPreviewMounted(true);
    m_pool.setFreeze(AvatarFreezeReason::Hidden | AvatarFreezeReason::Parked, false, slot());
}

void AvatarWebView::wake()
{
    if (!m_page)
        return;
    m_page->evaluate(AvatarScripts::wake());
    // The page is woken a second time, 50 ms after the first.
    m_clock.after(50ms, m_page, [page = m_page] { page->evaluate(AvatarScripts::wake()); });
}

void AvatarWebView::push()
{
    const double lipSync = m_followsSpeech ? SpeechLevelsStore::shared().lipSyncLevel() : 0;
    const AvatarPageState state{m_intern,
                                m_event,
                                Cases::rawValue(AgentStatus(m_status)),
                                m_anim,
                                lipSync,
                                {m_zoom, m_offsetX, m_offsetY, m_yaw, m_pitch, m_roll, m_compact},
                                ReducedMotion::shared().isOn()};
    m_pool.markStateJSON(state.json(), slot());

    // Stores the new key and compares it with the former one in a single step, so each key is
    // reported as new once.
    const auto isNew = [](QString &last, const QString &key) { return std::exchange(last, key) != key; };
    if (isNew(m_lastStateKey, state.key())) {
        const QString script = AvatarScripts::setState(state.json());
        m_page->evaluate(AvatarScripts::wake() + script);
        // The same state is sent again after 80 ms, if the page still exists then.
        m_stateRepeat.start(m_clock, 80ms, [page = m_page, script] {
            if (page)
                page->evaluate(script + AvatarScripts::wake());
        });
    }
    if (isNew(m_lastFramingKey, state.framing.key()))
        m_page->evaluate(AvatarScripts::setFraming(state.framing));
    // A step from 0.50 to 0.51 is too small to send, but a fall from 0.01 to 0 always is sent, or
    // the mouth would stay slightly open. A view that doesn't follow speech has level 0, which is
    // sent once.
    if (std::abs(lipSync - m_lastLipSyncPush) > smallestLipChange || (lipSync == 0 && m_lastLipSyncPush != 0)) {
        m_lastLipSyncPush = lipSync;
        m_page->evaluate(AvatarScripts::setLipSync(lipSync));
    }
}

#include "moc_AvatarWebView.cpp"
