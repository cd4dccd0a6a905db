/*
 * Puts a grid of buttons and a large table into one window, on X11 and with accessibility forced
 * on by variables that must be set before the application object reads them.
 */
#include <QApplication>
#include <QGridLayout>
#include <QPushButton>
#include <QTableWidget>

/// A window with 500 buttons, and behind them a table of 50,000 cells.
int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "xcb");
    qputenv("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    const QApplication application(argc, argv);
    QWidget window;
    auto *grid = new QGridLayout(&window);
    grid->setSpacing(0);
    for (int index = 0; index < 500; ++index) {
        auto *button = new QPushButton(QStringLiteral("B%1").arg(index));
        button->setFixedSize(50, 24);
        // Twenty to a row: index 47 lands in row 2, column 7. The last button is in row 24, so the
        // table takes 25.
        grid->addWidget(button, index / 20, index % 20);
    }
    grid->addWidget(new QTableWidget(5000, 10), 25, 0, 1, 20);
    window.show();
    return QApplication::exec();
}
