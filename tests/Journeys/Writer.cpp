#include <QApplication>
#include <QFile>
#include <QListWidget>
#include <QPlainTextEdit>

/// A letter that is being written. What stands in it goes to one file, and the number of its window to another. All further
/// arguments are drafts, of which a click takes one.
int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "xcb");
    qputenv("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    const QApplication application(argc, argv);
    const auto write = [](const QString &path, const QString &text) {
        QFile file(path);
        if (file.open(QFile::WriteOnly))
            file.write(text.toUtf8());
    };
    QPlainTextEdit letter;
    letter.setWindowTitle(QStringLiteral("Letter"));
    letter.setGeometry(900, 500, 500, 300);
    QObject::connect(&letter, &QPlainTextEdit::textChanged, &letter,
                     [&] { write(QApplication::arguments().value(1), letter.toPlainText()); });
    letter.show();
    QListWidget drafts;
    drafts.setWindowTitle(QStringLiteral("Drafts"));
    drafts.setGeometry(600, 200, 300, 200); // beneath the open island
    drafts.addItems(QApplication::arguments().mid(3));
    QObject::connect(&drafts, &QListWidget::itemClicked, &letter,
                     [&](const QListWidgetItem *draft) { letter.setPlainText(draft->text()); });
    drafts.setVisible(drafts.count() > 0);
    write(QApplication::arguments().value(2), QString::number(letter.winId()));
    return QApplication::exec();
}
