/*
 * Lets the user choose one existing file in a window of Qt's own that the window manager doesn't
 * handle. At most one such window exists at a time. The chosen path goes to the caller's function,
 * and the keyboard goes back to the window that had it before.
 */
#include "Platform/Facilities/FileChooser.h"

#include <QFileDialog>
#include <QGridLayout>
#include <QGuiApplication>
#include <QLabel>
#include <QPointer>
#include <QScreen>
#include <QWindow>

using namespace Qt::StringLiterals;

namespace {

/// Only a window that the window manager leaves alone can lie above the island. So this one has no title bar, and must
/// take the keys itself.
class ChooserWindow : public QFileDialog
{
public:
    explicit ChooserWindow(const FileChooser::Request &request)
    {
        // A native dialog would follow neither the window flags nor the style sheet.
        setOption(DontUseNativeDialog);
        setOption(ReadOnly);
        setWindowFlags(Qt::Window | Qt::FramelessWindowHint | Qt::BypassWindowManagerHint);
        setAttribute(Qt::WA_DeleteOnClose);
        setAttribute(Qt::WA_QuitOnClose, false);
        setFileMode(ExistingFile);
        setDirectory(QDir::home());
        setNameFilter(request.patterns.join(u' '));
        setLabelText(Accept, request.prompt);
        setWindowTitle(request.message);
        setStyleSheet(u"QFileDialog { border: 1px solid palette(dark) }"_s);
        if (auto *grid = qobject_cast<QGridLayout *>(layout()))
            grid->addWidget(new QLabel(request.message, this), grid->rowCount(), 0, 1, -1);
        resize(640, 420);
        move(screen()->availableGeometry().center() - rect().center());
        // Creates the native window; until then windowHandle returns null.
        winId();
        windowHandle()->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (event->type() == QEvent::MouseButtonPress && !isActiveWindow())
            activateWindow();
        return QFileDialog::eventFilter(watched, event);
    }
};

} // namespace

void FileChooser::open(const Request &request, QObject *context, std::function<void(const QString &)> chosen)
{
    static QPointer<ChooserWindow> window;
    // While a chooser is open, another call only brings it to the front, and its request and
    // function go unused. Closing deletes the window, which empties the pointer, so the next call
    // makes a new one.
    if (!window) {
        window = new ChooserWindow(request);
        QObject::connect(window, &QFileDialog::fileSelected, context, std::move(chosen));
        // The focus window is noted before the chooser is shown, and by a QPointer, since it may
        // be gone by the end. The signal comes after a cancelled choice too.
        QObject::connect(window, &QDialog::finished, [former = QPointer(QGuiApplication::focusWindow())] {
            if (former)
                former->requestActivate();
        });
    }
    window->show();
    window->raise();
    window->activateWindow();
}
