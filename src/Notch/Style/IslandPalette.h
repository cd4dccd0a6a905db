/*
 * Holds the colours for QML in one singleton. m_isGlass is its only state: followTheme() updates
 * it, and the getters that depend on it compute their colour on each read, so the one signal
 * themeChanged is enough to refresh them. The other colours are static and declared CONSTANT,
 * which means that QML doesn't watch them for changes; one that comes to depend on the theme needs
 * a NOTIFY signal.
 */
#pragma once

#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The island's colours in the chosen theme. `Qt.alpha(IslandPalette.green, 0.2)` gives a tint of one.
class IslandPalette : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool isGlass READ isGlass NOTIFY themeChanged)
    Q_PROPERTY(QColor primaryInk READ primaryInk NOTIFY themeChanged)
    Q_PROPERTY(QColor secondaryInk READ secondaryInk NOTIFY themeChanged)
    Q_PROPERTY(QColor faintInk READ faintInk NOTIFY themeChanged)
    Q_PROPERTY(QColor cardFill READ cardFill NOTIFY themeChanged)
    Q_PROPERTY(QColor hairline READ hairline NOTIFY themeChanged)
    Q_PROPERTY(QColor ink READ ink CONSTANT)
    Q_PROPERTY(QColor cardInk READ cardInk CONSTANT)
    Q_PROPERTY(QColor cardSecondaryInk READ cardSecondaryInk CONSTANT)
    Q_PROPERTY(QColor cardFaintInk READ cardFaintInk CONSTANT)
    Q_PROPERTY(QColor deepInk READ deepInk CONSTANT)
    Q_PROPERTY(QColor green READ green CONSTANT)
    Q_PROPERTY(QColor blue READ blue CONSTANT)
    Q_PROPERTY(QColor red READ red CONSTANT)
    Q_PROPERTY(QColor amber READ amber CONSTANT)
    Q_PROPERTY(QColor violet READ violet CONSTANT)
    Q_PROPERTY(QColor peach READ peach CONSTANT)
    Q_PROPERTY(QColor selection READ selection CONSTANT)

    // Names by role for the same colours, for the settings.
    Q_PROPERTY(QColor textPrimary READ ink CONSTANT)
    Q_PROPERTY(QColor textSecondary READ cardInk CONSTANT)
    Q_PROPERTY(QColor textMuted READ cardSecondaryInk CONSTANT)
    Q_PROPERTY(QColor textFaint READ cardFaintInk CONSTANT)
    Q_PROPERTY(QColor textOnAccent READ deepInk CONSTANT)
    Q_PROPERTY(QColor accentInfo READ blue CONSTANT)
    Q_PROPERTY(QColor accentLive READ green CONSTANT)
    Q_PROPERTY(QColor accentWarn READ amber CONSTANT)
    Q_PROPERTY(QColor accentDanger READ red CONSTANT)
    Q_PROPERTY(QColor cardStroke READ hairline NOTIFY themeChanged)
    Q_PROPERTY(QColor systemGreen READ systemGreen CONSTANT)
    Q_PROPERTY(QColor systemOrange READ systemOrange CONSTANT)

public:
    IslandPalette();

    bool isGlass() const { return m_isGlass; }
    // ink() is opaque, so the factor is the final opacity, here 0.82 on glass and 0.76 otherwise.
    // The two inks below are stronger on glass as well.
    QColor primaryInk() const { return faded(ink(), m_isGlass ? 0.82 : 0.76); }
    QColor secondaryInk() const { return faded(ink(), m_isGlass ? 0.72 : 0.64); }
    QColor faintInk() const { return faded(ink(), m_isGlass ? 0.62 : 0.56); }
    // On glass a thin veil of white lets the backdrop through, while other themes get an opaque
    // dark grey.
    QColor cardFill() const { return m_isGlass ? white(0.075) : QColor::fromRgbF(0.16F, 0.17F, 0.19F); }
    QColor hairline() const { return white(m_isGlass ? 0.16 : 0.06); }

    static QColor ink() { return QColor::fromRgbF(0.93F, 0.92F, 0.89F); }
    /// For the list of sessions, the settings and tinted cards, where the darker inks above can't be read.
    static QColor cardInk() { return faded(ink(), 0.82); }
    static QColor cardSecondaryInk() { return faded(ink(), 0.72); }
    // Stays at 0.68, where faintInk() falls to 0.62 or 0.56. The two card inks above equal the
    // first two inks on glass.
    static QColor cardFaintInk() { return faded(ink(), 0.68); }
    // Nearly black, and also offered as textOnAccent, since the light inks would hardly stand out
    // on the accent colours below.
    static QColor deepInk() { return QColor::fromRgbF(0.11F, 0.12F, 0.14F); }
    static QColor green() { return QColor::fromRgbF(0.52F, 0.78F, 0.62F); }
    static QColor blue() { return QColor::fromRgbF(0.55F, 0.72F, 0.92F); }
    static QColor red() { return QColor::fromRgbF(0.92F, 0.54F, 0.48F); }
    static QColor amber() { return QColor::fromRgbF(0.92F, 0.72F, 0.38F); }
    static QColor violet() { return QColor::fromRgbF(0.72F, 0.62F, 0.90F); }
    static QColor peach() { return QColor::fromRgbF(0.86F, 0.68F, 0.52F); }
    // Blue at an opacity of 0.35, so that what lies beneath a selection still shows.
    static QColor selection() { return faded(blue(), 0.35); }
    // More vivid than green(), with red and blue held down to 0.20 and 0.35 instead of 0.52 and
    // 0.62.
    static QColor systemGreen() { return QColor::fromRgbF(0.20F, 0.82F, 0.35F); }
    static QColor systemOrange() { return QColor::fromRgbF(1.00F, 0.62F, 0.04F); }

    // White is opaque, so the argument becomes the final opacity: white(0.16) is the hairline on
    // glass.
    Q_INVOKABLE static QColor white(double opacity) { return faded(Qt::white, opacity); }
    /// Unlike `Qt.alpha`, this multiplies the colour's own opacity.
    Q_INVOKABLE static QColor faded(QColor color, double opacity);

Q_SIGNALS:
    void themeChanged();

private:
    void followTheme();

    // Starts as false, so the call of followTheme() in the constructor emits only if the theme is
    // glass already.
    bool m_isGlass = false;
};
