#include "Notch/Window/OverlayView.h"

#include "Notch/Window/FramePacer.h"
#include "Platform/Facilities/OverlayWindow.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QQuickGraphicsConfiguration>

/// Drops two buffers whose clearing is half the cost of a frame without a GPU. Only a clip that is no upright rectangle
/// would need them.
static void dropDepthAndStencil(QQuickWindow &window)
{
    QSurfaceFormat format = window.requestedFormat();
    format.setDepthBufferSize(0);
    format.setStencilBufferSize(0);
    window.setFormat(format);
    QQuickGraphicsConfiguration configuration;
    configuration.setDepthBufferFor2D(false);
    window.setGraphicsConfiguration(configuration);
}

OverlayView::OverlayView(const QString &title)
{
    OverlayWindow::prepare(*this);
    setTitle(title);
    setColor(Qt::transparent);
    dropDepthAndStencil(*this);
    new FramePacer(*this);
}

namespace {

/// Ends a word that an input method still composes. IBus' Korean engine writes the syllable once more a moment later,
/// which is filtered out here.
class EndOfComposing : public QObject
{
public:
    explicit EndOfComposing(QObject &field) : QObject(&field)
    {
        field.installEventFilter(this);
        QGuiApplication::inputMethod()->commit();
        QGuiApplication::inputMethod()->reset(); // Fcitx ends the word only now
        m_hasEnded = true;
        if (m_words.isEmpty())
            deleteLater();
    }

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::InputMethod)
            return false;
        const auto &input = static_cast<const QInputMethodEvent &>(*event);
        if (!m_hasEnded)
            m_words += input.commitString();
        if (!m_hasEnded || (input.commitString().isEmpty() && input.preeditString().isEmpty()))
            return false;
        deleteLater();
        return input.commitString() == std::exchange(m_words, {});
    }

private:
    QString m_words;
    bool m_hasEnded = false;
};

} // namespace

bool OverlayView::isPress(const QEvent &event)
{
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::TouchBegin;
}

bool OverlayView::event(QEvent *event)
{
    // A word that is still being composed is no part of the text yet, and this click may be on "Send".
    if (QObject *field = QGuiApplication::focusObject(); field && isPress(*event))
        new EndOfComposing(*field);
    return QQuickWindow::event(event);
}

#include "moc_OverlayView.cpp"
