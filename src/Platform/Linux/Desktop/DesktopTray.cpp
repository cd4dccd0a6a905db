#include "Platform/Linux/Desktop/DesktopTray.h"

#include "Platform/Linux/Desktop/TrayPanel.h"

#include <QKeyEvent>
#include <QMenu>
#include <QPainter>
#include <QSystemTrayIcon>

using namespace Qt::StringLiterals;

namespace {

/// Qt serves shortcuts only while the program has an active window.
class MenuWithKeys : public QMenu
{
    void keyPressEvent(QKeyEvent *event) override
    {
        for (QAction *row : actions()) {
            if (row->shortcut() == QKeySequence(event->keyCombination())) {
                close();
                return row->trigger();
            }
        }
        QMenu::keyPressEvent(event);
    }
};

} // namespace

/// A tray shows no text, so the title is drawn as an icon.
static QImage outlineOf(const QString &title)
{
    QImage image(72, 72, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    QFont font;
    font.setPixelSize(42);
    font.setBold(true);
    painter.setFont(font);
    painter.drawText(image.rect(), Qt::AlignCenter, title);
    return image;
}

static QImage tinted(const QImage &outline, QColor colour)
{
    QImage image = outline.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(image.rect(), colour);
    return image;
}

/// White with a dark rim, to be seen on light and dark panels: none tells its colour.
static QIcon iconOf(const QImage &outline)
{
    QPixmap icon(outline.size());
    icon.fill(Qt::transparent);
    QPainter painter(&icon);
    const QImage rim = tinted(outline, QColor(32, 32, 32));
    const int width = outline.width() / 24;
    for (const int x : {-width, 0, width}) {
        for (const int y : {-width, 0, width})
            painter.drawImage(x, y, rim);
    }
    painter.drawImage(0, 0, tinted(outline, Qt::white));
    painter.end();
    return icon;
}

static void fill(QMenu &menu, const TrayMenu &items);

static void describe(QAction &row, const TrayItem &item, QMenu &menu)
{
    row.setSeparator(item.title.isEmpty());
    row.setText(QString(item.title).replace(u'&', "&&"_L1).replace(u'\t', u' ')); // for Qt both signs announce a key
    row.setEnabled(row.isSeparator() || item.action || !item.submenu.empty());
    row.setCheckable(item.isChecked);
    row.setChecked(item.isChecked);
    row.setShortcut(item.key ? QKeySequence(Qt::CTRL | item.key) : QKeySequence());
    row.setShortcutVisibleInContextMenu(true);
    QObject::disconnect(&row, &QAction::triggered, &menu, nullptr);
    if (item.action) // queued: the menu has let go of keys and pointer by then
        QObject::connect(&row, &QAction::triggered, &menu, item.action, Qt::QueuedConnection);

    QMenu *submenu = row.menu();
    if (item.submenu.empty()) {
        delete submenu;
        return;
    }
    if (!submenu)
        row.setMenu(submenu = new QMenu(&menu));
    fill(*submenu, item.submenu);
}

/// Rows are kept, so that an open menu neither closes nor loses the pointer's row.
static void fill(QMenu &menu, const TrayMenu &items)
{
    const QList<QAction *> rows = menu.actions();
    for (qsizetype place = 0; place < std::ssize(items); ++place)
        describe(place < rows.size() ? *rows[place] : *menu.addAction(QString()), items[place], menu);
    qDeleteAll(rows.mid(std::ssize(items)));
}

DesktopTray::DesktopTray() = default;
DesktopTray::~DesktopTray() = default;

void DesktopTray::show(const QImage &icon, const QString &title)
{
    m_outline = icon.isNull() ? outlineOf(title) : icon;

    // Qt looks for a modern panel only once, and at login Brillhaven may start before the panel.
    connect(new TrayPanel(this), &TrayPanel::ready, this, &DesktopTray::appearOnce);
}

void DesktopTray::appearOnce()
{
    if (m_icon)
        return;
    m_menu = std::make_unique<MenuWithKeys>();
    fill(*m_menu, m_items);
    connect(m_menu.get(), &QMenu::aboutToShow, this, &Tray::menuAboutToOpen);

    m_icon = std::make_unique<QSystemTrayIcon>(iconOf(m_outline));
    m_icon->setToolTip(m_toolTip);
    m_icon->setContextMenu(m_menu.get());
    connect(m_icon.get(), &QSystemTrayIcon::activated, this, [this](QSystemTrayIcon::ActivationReason reason) {
        if (reason == QSystemTrayIcon::Trigger) // a left click; Qt opens the menu only at a right click
            m_menu->popup(QCursor::pos());
    });
    m_icon->show();
}

void DesktopTray::setToolTip(const QString &text)
{
    m_toolTip = text;
    if (m_icon)
        m_icon->setToolTip(text);
}

void DesktopTray::setMenu(const TrayMenu &items)
{
    m_items = items;
    if (m_menu)
        fill(*m_menu, items);
}
