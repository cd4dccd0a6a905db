#pragma once

#include "Island/HorizontalSwipe.h"

#include <QQuickItem>

/// Reports swipes to the side over its area. It listens at the window, since lists keep the wheel to themselves.
class HorizontalSwipeCatcher : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT

public:
    HorizontalSwipeCatcher();

Q_SIGNALS:
    void swiped(bool forward);

private:
    bool eventFilter(QObject *watched, QEvent *event) override;

    HorizontalSwipe m_swipe;
};
