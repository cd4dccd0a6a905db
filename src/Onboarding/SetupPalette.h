/*
 * Defines the setup's fixed colours once for both sides: C++ calls the static getters, and QML
 * reads the same values as properties of a singleton.
 */
#pragma once

#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

// `CONSTANT` promises QML that the value never changes, so a binding to it isn't evaluated again.
#define SETUP_COLOR(name, red, green, blue, alpha)        \
    Q_PROPERTY(QColor name READ name CONSTANT)            \
    static QColor name()                                  \
    {                                                     \
        return QColor::fromRgbF(red, green, blue, alpha); \
    }

/// The colours of the setup, which doesn't follow the island's theme.
class SetupPalette : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // Channels run from 0 to 1. One given in 255ths needs the `F`: 200 / 255 in whole numbers
    // would be 0.
    SETUP_COLOR(panelFill, 0.051F, 0.051F, 0.051F, 1)
    SETUP_COLOR(railFill, 0.065F, 0.065F, 0.065F, 1)
    SETUP_COLOR(cardFill, 0.075F, 0.075F, 0.075F, 1)
    SETUP_COLOR(textPrimary, 0.98F, 0.98F, 0.98F, 1)
    SETUP_COLOR(textSecondary, 0.71F, 0.71F, 0.71F, 1)
    SETUP_COLOR(textMuted, 0.6F, 0.6F, 0.6F, 1)
    SETUP_COLOR(textFaint, 0.55F, 0.55F, 0.55F, 1)
    SETUP_COLOR(accentLive, 200 / 255.F, 212 / 255.F, 185 / 255.F, 1)
    SETUP_COLOR(accentInfo, 0.71F, 0.71F, 0.71F, 1)
    SETUP_COLOR(accentWarn, 0.88F, 0.74F, 0.49F, 1)
    SETUP_COLOR(accentDanger, 0.94F, 0.57F, 0.53F, 1)
    SETUP_COLOR(buttonInk, 0.04F, 0.04F, 0.05F, 1)
    SETUP_COLOR(hairline, 1, 1, 1, 0.12F)
};
