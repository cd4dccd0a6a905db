#pragma once

#include "Notch/Window/OverlayView.h"

#include <memory>

class CompanionHudController;
class QQmlEngine;

/// One of the companion's two windows. It is much larger than what it shows and keeps its size, since a window flickers
/// while its size changes. Clicks beside what it shows go through it; on a desktop where they can't, it is as small as
/// what it shows.
class HudWindow : public OverlayView
{
public:
    ~HudWindow() override;

    /// Where the window takes the pointer, in its own coordinates.
    const QRegion &inputRegion() const { return m_inputRegion; }

protected:
    explicit HudWindow(CompanionHudController &hud);

    /// Shows a QML file of this folder. It gets the controller as `hud`.
    void load(QQmlEngine &engine, const QString &file);
    void setViewProperty(const char *name, const QVariant &value);
    void setOutline(const QRegion &outline, bool takesInput);
    /// True on a desktop without transparency, where the window is cut to its outline.
    bool isCut() const { return m_isCut; }
    bool letsClicksThrough() const { return m_letsClicksThrough; }

    virtual void follow() = 0;

    CompanionHudController &m_hud;

private:
    void applyShapes();

    std::unique_ptr<QQuickItem> m_view;
    QRegion m_outline;
    QRegion m_inputRegion;
    const bool m_letsClicksThrough;
    bool m_takesInput = false;
    bool m_isCut;
};
