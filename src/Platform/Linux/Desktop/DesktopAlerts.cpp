/*
 * Shows an alert as a window of its own and waits for the answer without blocking the event loop.
 * `ask` creates the window, shows it and suspends until the dialog has finished. A click on a
 * button stores its index in `chosen` before closing the window; closing it in another way leaves
 * `chosen` empty, and that is what the caller gets.
 */
#include "Platform/Linux/Desktop/DesktopAlerts.h"

#include <QCoroSignal>
#include <QDialog>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QStyle>

namespace {

/// Not a `QMessageBox`, which takes a message for markup if it looks like that, and may refuse to be closed.
class AlertWindow : public QDialog
{
public:
    std::optional<int> chosen;

    explicit AlertWindow(const Alert &alert)
    {
        setWindowFlag(Qt::WindowStaysOnTopHint);
        auto *grid = new QGridLayout(this);
        // The window always has the size that its content asks for, and the user cannot change it.
        grid->setSizeConstraint(QLayout::SetFixedSize);
        grid->setSpacing(12);
        grid->setColumnMinimumWidth(1, 420);
        grid->addWidget(symbol(alert.style), 0, 0, 2, 1, Qt::AlignTop);
        grid->addWidget(label(alert.title, QFont::Bold), 0, 1);
        grid->addWidget(label(alert.message, QFont::Normal), 1, 1);
        grid->addLayout(buttons(alert.buttons), 2, 0, 1, 2);
        moveToLowerCorner();
    }

private:
    /// In the middle of the screen it could lie wholly beneath the island, which is above all windows.
    void moveToLowerCorner()
    {
        constexpr QPoint roomForFrame(24, 56);
        // Before the window is shown its size is not yet that of the layout, and the position
        // depends on it.
        adjustSize();
        // `rect` does not include the window's frame, hence the extra room. On a screen that ends
        // at (1919, 1079), a window of 500 by 200 goes to (1396, 824).
        move(screen()->availableGeometry().bottomRight() - rect().bottomRight() - roomForFrame);
    }

    QLabel *symbol(Alert::Style kind)
    {
        const auto icon = kind == Alert::Warning ? QStyle::SP_MessageBoxWarning : QStyle::SP_MessageBoxInformation;
        auto *label = new QLabel(this);
        label->setPixmap(style()->standardIcon(icon).pixmap(40));
        return label;
    }

    QLabel *label(const QString &text, QFont::Weight weight)
    {
        auto *label = new QLabel(this);
        label->setTextFormat(Qt::PlainText);
        label->setText(text);
        label->setWordWrap(true);
        QFont font = label->font();
        font.setWeight(weight);
        label->setFont(font);
        return label;
    }

    QLayout *buttons(const QStringList &titles)
    {
        auto *row = new QHBoxLayout;
        row->addStretch();
        for (int number = 0; number < titles.size(); ++number) {
            auto *button = new QPushButton(titles[number], this);
            // The first button is the one that Enter presses.
            button->setDefault(number == 0);
            connect(button, &QPushButton::clicked, this, [this, number] {
                // This must come before `accept`, which emits `finished` and so lets `ask` go on
                // to read it.
                chosen = number;
                accept();
            });
            row->addWidget(button);
        }
        return row;
    }
};

} // namespace

QCoro::Task<std::optional<int>> DesktopAlerts::ask(Alert alert)
{
    // Deleted later, because the coroutine may resume while the window is still emitting
    // `finished`.
    const std::unique_ptr<AlertWindow, QScopedPointerDeleteLater> window(new AlertWindow(alert));
    window->show();
    window->activateWindow();
    co_await qCoro(static_cast<QDialog *>(window.get()), &QDialog::finished);
    co_return window->chosen;
}
