#pragma once

#include <QImage>
#include <QQuickItem>
#include <QQuickWindow>

#include <cmath>

/// What WCAG asks of text, except of what is disabled.
namespace Contrast {

constexpr double least = 4.5;

inline double luminance(const QColor &color)
{
    const auto linear = [](float part) { return part <= 0.04045F ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4); };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

inline double between(const QColor &one, const QColor &other)
{
    const auto [darker, lighter] = std::minmax({luminance(one), luminance(other)});
    return (lighter + 0.05) / (darker + 0.05);
}

/// The letters cover less of a text's place than what lies behind them.
inline QColor mostFrequent(const QImage &picture, const QRect &place)
{
    QHash<QRgb, int> counts;
    for (int y = place.top(); y <= place.bottom(); ++y)
        for (int x = place.left(); x <= place.right(); ++x)
            ++counts[picture.pixel(x, y)];
    return QColor::fromRgb(std::max_element(counts.cbegin(), counts.cend()).key());
}

/// The texts below the item that stand out too little in a picture of its window.
inline QStringList faintTexts(QQuickItem &item, const QImage &picture, QRectF clip, double opacity = 1)
{
    opacity *= item.opacity();
    if (!item.isVisible() || !item.isEnabled() || opacity == 0)
        return {};
    const QRectF place = item.mapRectToScene(item.boundingRect());
    if (item.clip())
        clip &= place;

    QStringList faint;
    const QString text = item.property("text").toString();
    const bool isText = item.inherits("QQuickText") || item.inherits("QQuickTextEdit") || item.inherits("QQuickTextInput");
    const bool isSymbol = item.parentItem() && std::string_view(item.parentItem()->metaObject()->className()).starts_with("Symbol_");
    const QRect seen = QRectF(place & clip).toAlignedRect() & picture.rect();
    if (isText && !isSymbol && std::ranges::any_of(text, [](QChar letter) { return letter.isLetterOrNumber(); }) && seen.width() > 2 && seen.height() > 2) {
        const QColor behind = mostFrequent(picture, seen), ink = item.property("color").value<QColor>();
        const float cover = float(ink.alphaF() * opacity);
        const auto mixed = [cover](float above, float below) { return std::lerp(below, above, cover); };
        const QColor shown = QColor::fromRgbF(mixed(ink.redF(), behind.redF()), mixed(ink.greenF(), behind.greenF()),
                                              mixed(ink.blueF(), behind.blueF()));
        if (const double contrast = between(shown, behind); contrast < least)
            faint << QStringLiteral("%1: %2 on %3").arg(text).arg(contrast, 0, 'f', 1).arg(behind.name());
    }
    for (QQuickItem *child : item.childItems())
        faint << faintTexts(*child, picture, clip, opacity);
    return faint;
}

} // namespace Contrast
