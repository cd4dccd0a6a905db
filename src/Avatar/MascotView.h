#pragma once

#include "Companion/Avatars/MascotLookStore.h"
#include "Companion/Avatars/MascotMotion.h"
#include "Island/AgentStatus.h"
#include "Notch/Style/FrameTicker.h"
#include "Platform/DelayedWork.h"
#include "Settings/Avatars/MascotAppearance.h"

#include <QPointer>
#include <QQuickPaintedItem>

/// The drawn mascot. Eight seconds after the last thing that stirred it, it rests, and draws frames only to blink and
/// to glance.
class MascotView : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(MascotAppearance, appearance, setAppearance)
    PUBLISHED(AgentStatuses::AgentStatus, status, setStatus, AgentStatus::Idle)
    PUBLISHED(bool, animates, setAnimates)
    PUBLISHED(QPointF, previewGaze, setPreviewGaze)
    PUBLISHED(CompanionLookPolicy::Anchor, lookRole, setLookRole, CompanionLookPolicy::Anchor::None)
    Q_PROPERTY(QString statusName READ statusName NOTIFY statusChanged)

public:
    MascotView();
    ~MascotView() override;

    QString statusName() const { return Cases::rawValue(status()); }
    bool isDrawingFrames() const { return m_ticker.isRunning(); }

    void paint(QPainter *painter) override;

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;

private:
    bool isLive() const;
    QPointF target() const;
    void stir();
    void tick();
    void rest();
    void setAnchor(const Frame &frame);
    void publishAnchor();

    QPointer<MascotLookStore> m_store;
    MascotMotion m_motion;
    double m_stirredAt = 0; ///< by the motion's clock
    AgentStatus m_shownStatus = AgentStatus::Idle;
    FrameTicker m_ticker;
    DelayedWork m_nextMove; ///< the next blink or glance of a resting mascot
};

struct MascotAppearanceForQml
{
    Q_GADGET
    QML_FOREIGN(MascotAppearance)
    QML_VALUE_TYPE(mascotAppearance)
};

namespace CompanionLookPolicyForQml {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(CompanionLookPolicy)
QML_NAMED_ELEMENT(CompanionLookPolicy)
} // namespace CompanionLookPolicyForQml
