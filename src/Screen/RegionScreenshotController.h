#pragma once

#include "Platform/DelayedWork.h"
#include "Platform/Facilities/Frame.h"
#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QObject>

#include <functional>
#include <memory>
#include <optional>
#include <vector>

class RegionDimView;
struct KeyEvent;

/// Photographs the box that the user drags in any program while holding Left Control and Left Super.
class RegionScreenshotController : public QObject
{
public:
    static RegionScreenshotController &shared();
    RegionScreenshotController();
    ~RegionScreenshotController() override;

    std::function<void(const QString &path)> onCaptured;
    std::function<void(const QString &status)> onStatus;

    // A second call of either does nothing.
    void start();
    void stop();

    bool isSelecting() const { return m_anchor.has_value(); }

private:
    void keepDrags(bool keeps);
    void handleKey(KeyEvent &event);
    void handleButton(bool isDown);
    /// False if there is no selection, or the feature was switched off during it, which ends it.
    bool goesOn();
    void begin();
    void followPointer();
    void end();
    void reset();
    Frame selection() const;
    QCoro::Task<> capture(Frame box, std::stop_token stop);
    void say(const QString &status) const;

    std::unique_ptr<QObject> m_monitors;
    bool m_keepsDrags = false;
    std::optional<QPointF> m_anchor;
    std::vector<std::unique_ptr<RegionDimView>> m_dimViews;
    DelayedWork m_nextLook;
    StopScope m_captures;
};
