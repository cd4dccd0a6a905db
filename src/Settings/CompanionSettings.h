#pragma once

#include "Settings/BrillhavenSettings.h"

#include <QPointF>
#include <QSizeF>

namespace BrillhavenSettings {

/// Stored as the text {"x": …, "y": …}.
struct PointSetting
{
    QStringView key;

    std::optional<QPointF> operator()() const;
    void set(std::optional<QPointF> point) const;
};

/// Stored as the text {"w": …, "h": …}; clamped when read and when stored.
struct SizeSetting
{
    QStringView key;
    QSizeF byDefault;
    QSizeF least;
    QSizeF most;

    QSizeF operator()() const;
    void set(QSizeF size) const;
};

/// Neither a number nor a text counts as true.
struct StrictTruthSetting : TruthSetting
{
    bool operator()() const;
};

inline constexpr TruthSetting showCompanionPortrait{u"brillhaven.showCompanionPortrait", true};
inline constexpr TruthSetting showFloatingVessa{u"brillhaven.showFloatingVessa", true};
inline constexpr ReadOnly<TruthSetting> floatingHUDExplicitlyEnabled{showFloatingVessa.key, false};

inline constexpr NumberSetting hudHeadDiameter{u"brillhaven.hudHeadDiameter", 56, 40, 128};
inline constexpr PointSetting hudHeadOrigin{u"brillhaven.hudHeadOrigin"};
inline constexpr SizeSetting hudBubbleSize{u"brillhaven.hudBubbleSize", {450, 335}, {300, 220}, {720, 640}};
inline constexpr TruthSetting hudHoverExpand{u"brillhaven.hudHoverExpand", false};
inline constexpr TruthSetting hudClickThroughWhenIdle{u"brillhaven.hudClickThroughWhenIdle", false};
inline constexpr StrictTruthSetting hudThrowPhysicsEnabled{u"brillhaven.hudThrowPhysicsEnabled", false};

} // namespace BrillhavenSettings
