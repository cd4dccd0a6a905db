#include "Screen/RegionScreenshotController.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Screen/RegionDimView.h"
#include "Screen/ScreenCaptureService.h"
#include "Settings/ToolSettings.h"

#include <QGuiApplication>
#include <QWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr double smallestSide = 8;
constexpr auto lookInterval = 16ms;
/// Until the dim has faded from the screen, and the programs beneath have painted what it covered.
constexpr auto fadingTime = 250ms;

static bool armingKeysAreHeld()
{
    return std::ranges::all_of(regionScreenshotKeys, [](KeyCode key) { return Platform::current().keys->isDown(key); });
}

static bool isArmed()
{
    return armingKeysAreHeld() && BrillhavenSettings::regionScreenshotEnabled()
        && !(Platform::current().keys->modifiers() & (Modifier::shift | Modifier::option));
}

static QString describe(const Frame &box)
{
    return u"%1×%2 at %3,%4"_s.arg(int(box.width)).arg(int(box.height)).arg(box.x).arg(box.y);
}

RegionScreenshotController &RegionScreenshotController::shared()
{
    return Platform::current().shared<RegionScreenshotController>();
}

RegionScreenshotController::RegionScreenshotController() = default;
RegionScreenshotController::~RegionScreenshotController() = default;

void RegionScreenshotController::start()
{
    if (m_monitors)
        return;
    m_monitors = std::make_unique<QObject>();
    const Keys *keys = Platform::current().keys.get();
    connect(keys, &Keys::keyEvent, m_monitors.get(), [this](KeyEvent &event) { handleKey(event); });
    connect(keys, &Keys::buttonChanged, m_monitors.get(), [this](bool isDown) { handleButton(isDown); });
    log(u"[RegionShot] monitors armed (Left Ctrl + Left Super + drag)");
}

void RegionScreenshotController::stop()
{
    reset();
    m_monitors.reset();
    keepDrags(false);
}

/// While the user drags the box, the program beneath gets no clicks: it would select text.
void RegionScreenshotController::keepDrags(bool keeps)
{
    if (std::exchange(m_keepsDrags, keeps) != keeps)
        Platform::current().keys->keepDragsFromWindows(keeps);
}

void RegionScreenshotController::handleKey(KeyEvent &event)
{
    if (event.kind == KeyEvent::Kind::FlagsChanged)
        keepDrags(isArmed());
    if (goesOn() && (event.isEscape() || !armingKeysAreHeld())) {
        event.isSwallowed = true;
        reset();
        say(u"Screenshot cancelled"_s);
    }
}

void RegionScreenshotController::handleButton(bool isDown)
{
    if (isDown && !isSelecting() && isArmed())
        begin();
    else if (!isDown && goesOn())
        end();
}

bool RegionScreenshotController::goesOn()
{
    if (isSelecting() && !BrillhavenSettings::regionScreenshotEnabled())
        reset();
    return isSelecting();
}

/// Brillhaven's windows hear nothing of the pointer during the drag, and what lies beneath it would stay highlighted.
static void tellWindowsThatPointerLeaves()
{
    for (QWindow *window : QGuiApplication::topLevelWindows()) {
        QEvent leave(QEvent::Leave);
        QCoreApplication::sendEvent(window, &leave);
    }
}

void RegionScreenshotController::begin()
{
    const Platform &platform = Platform::current();
    m_anchor = platform.screens->pointer();
    if (!m_anchor)
        return;
    tellWindowsThatPointerLeaves();
    platform.keys->keepMenusClosed();
    for (const Screen &screen : platform.screens->all())
        m_dimViews.push_back(std::make_unique<RegionDimView>(platform.screens->toQt(screen.frame).toRect()));
    log(u"[RegionShot] selection started at %1,%2"_s.arg(m_anchor->x()).arg(m_anchor->y()));
    followPointer();
    say(u"Drag to select · Esc cancels"_s);
}

/// The pointer is asked for, since listening to its moves would wake the program all day.
void RegionScreenshotController::followPointer()
{
    if (!goesOn())
        return;
    const Platform &platform = Platform::current();
    const QRectF box = platform.screens->toQt(selection());
    for (const auto &view : m_dimViews)
        view->setSelection(box);
    m_nextLook.start(*platform.clock, lookInterval, [this] { followPointer(); });
}

void RegionScreenshotController::end()
{
    const Frame box = selection();
    reset();
    if (box.width < smallestSide || box.height < smallestSide) {
        log("[RegionShot] too small "_L1 + describe(box));
        say(u"Selection too small — drag a larger box"_s);
        return;
    }
    log("[RegionShot] capturing "_L1 + describe(box));
    say(u"Capturing…"_s);
    capture(box, m_captures.token());
}

void RegionScreenshotController::reset()
{
    m_anchor.reset();
    m_nextLook.cancel();
    m_dimViews.clear();
}

Frame RegionScreenshotController::selection() const
{
    const QRectF box = QRectF(*m_anchor, Platform::current().screens->pointer().value_or(*m_anchor)).normalized();
    return {box.x(), box.y(), box.width(), box.height()};
}

QCoro::Task<> RegionScreenshotController::capture(Frame box, std::stop_token stop)
{
    using namespace ScreenCaptureService;
    co_await Platform::current().clock->sleep(fadingTime, stop);
    if (stop.stop_requested())
        co_return;
    const Stored path = co_await writeTempImage(captureRegion(box, 1600, 0.82), u"bh-region"_s);
    if (stop.stop_requested())
        co_return;
    if (!path) {
        log("[RegionShot] failed: "_L1 + path.error().description);
        say("Screenshot failed: "_L1 + path.error().description);
        co_return;
    }
    log("[RegionShot] saved "_L1 + *path);
    removeOldImages();
    if (onCaptured)
        onCaptured(*path);
}

void RegionScreenshotController::say(const QString &status) const
{
    if (onStatus)
        onStatus(status);
}
