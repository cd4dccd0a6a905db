#pragma once

#include "Island/IslandGeometry.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The island's measures, for its views.
class IslandLayout : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(double footerLineHeight READ footerLineHeight NOTIFY footerChanged)
    Q_PROPERTY(double footerContentHeight READ footerContentHeight NOTIFY footerContentChanged)
    Q_PROPERTY(bool isComposerOpen READ isComposerOpen NOTIFY footerChanged)

public:
    IslandLayout();

    Q_INVOKABLE static double collapsedWidth(double notchWidth) { return IslandGeometry::collapsedWidth(notchWidth); }
    Q_INVOKABLE static double expandedWidth(double notchWidth) { return IslandGeometry::expandedWidth(notchWidth); }
    Q_INVOKABLE static double topExtension(bool expanded) { return shape(expanded).topExtension; }
    Q_INVOKABLE static double bottomRadius(bool expanded) { return shape(expanded).bottomRadius; }

    /// Of the expanded island, for the state of this moment.
    Q_INVOKABLE static double mainIslandHeight(double notchWidth, double notchHeight);
    static double footerLineHeight();
    /// More than a line while the composer holds more.
    static double footerContentHeight();
    static bool isComposerOpen();

Q_SIGNALS:
    void footerChanged();
    void footerContentChanged();

private:
    static NotchPanelShape shape(bool expanded);
};
