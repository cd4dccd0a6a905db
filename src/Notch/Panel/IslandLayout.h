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

    /// The height of the expanded island for its present content.
    Q_INVOKABLE static double mainIslandHeight(double notchWidth, double notchHeight);
    static double footerLineHeight();
    /// More than one line if the composer has more.
    static double footerContentHeight();
    static bool isComposerOpen();

Q_SIGNALS:
    void footerChanged();
    void footerContentChanged();

private:
    static NotchPanelShape shape(bool expanded);
};
