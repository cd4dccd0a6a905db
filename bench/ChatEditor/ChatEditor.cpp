#include <QApplication>
#include <QDir>
#include <QKeyEvent>
#include <QPlainTextEdit>

namespace {

class ChatField : public QPlainTextEdit
{
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Return)
            clear();
        else
            QPlainTextEdit::keyPressEvent(event);
    }
};

} // namespace

/// An editor's window for the folder that it runs in, with a chat that takes its text on Return.
int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "xcb");
    qputenv("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    const QApplication application(argc, argv);
    QWidget window;
    window.setWindowTitle(QDir::current().dirName());
    auto *field = new ChatField;
    field->setParent(&window);
    field->setAccessibleName(QStringLiteral("Chat input"));
    window.show();
    return QApplication::exec();
}
