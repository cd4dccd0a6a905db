#pragma once

#include <QObject>

class QQuickWindow;

/// Holds a window's next frame back until the last one is drawn. Qt would make the main thread wait for that.
class FramePacer : public QObject
{
public:
    /// It ends with the window.
    explicit FramePacer(QQuickWindow &window);

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    void frameEnded();

    bool m_isDrawing = false;
    bool m_isFrameWanted = false;
};
