#pragma once

#include <QObject>

class QQuickWindow;

/// Holds back a window's next frame until the last one is drawn. Without this, Qt would make the main thread wait.
class FramePacer : public QObject
{
public:
    /// The pacer ends with the window.
    explicit FramePacer(QQuickWindow &window);

private:
    bool eventFilter(QObject *window, QEvent *event) override;
    void frameEnded();

    bool m_isDrawing = false;
    bool m_isFrameWanted = false;
};
