#include "Platform/Linux/Desktop/DesktopPasteboard.h"

#include "Platform/Linux/Terminals/SelectionOffer.h"
#include "Platform/Linux/X11/XSelectionReader.h"
#include "Platform/Log.h"
#include "Platform/Text.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto answeringTime = 300ms;
constexpr auto pastingTime = 1s; // a busy program needs longer than one at rest
constexpr auto lendingTime = 400ms; // a busy browser asks again later, and would get what the clipboard held before
constexpr auto convertingTime = 2s; // a picture is made anew for each format

DesktopPasteboard::DesktopPasteboard()
{
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, qApp, [end = m_end]() mutable { end.request_stop(); });
}

void DesktopPasteboard::setText(const QString &text)
{
    QGuiApplication::clipboard()->setText(text);
}

static xcb_atom_t selectionOf(const XConnection &x, Pasteboard::Board board)
{
    return board == Pasteboard::Board::General ? x.atom("CLIPBOARD") : xcb_atom_t(XCB_ATOM_PRIMARY);
}

bool DesktopPasteboard::answers(Board board) const
{
    const QClipboard &clipboard = *QGuiApplication::clipboard();
    if (board == Board::General ? clipboard.ownsClipboard() : clipboard.ownsSelection())
        return true; // a paste then asks no other program
    XConnection x;
    if (!x.isOpen())
        return true;
    XSelectionReader reader(x, selectionOf(x, board));
    if (!reader.hasOwner() || reader.types(pastingTime))
        return true;
    log(u"[Clipboard] nothing was pasted: the program that has the text does not answer"_s);
    return false;
}

/// Programs offer the pixels of a picture in up to twenty forms, and make each only when it is asked for, which takes
/// seconds. A drawing holds more than its pixels.
static bool repeatsPicture(const QString &type, const QStringList &types)
{
    const QString pixels = u"image/png"_s;
    return type.startsWith("image/"_L1) && type != pixels && types.contains(pixels)
        && !Text::containsAny(type, {u"svg", u"emf", u"wmf", u"postscript"});
}

/// Asks the other program without Qt, which would hold the main thread for as long as that takes.
std::optional<QList<Pasteboard::Item>> DesktopPasteboard::items(Board board) const
{
    XConnection x;
    if (!x.isOpen())
        return {};
    XSelectionReader reader(x, selectionOf(x, board));
    if (!reader.hasOwner())
        return QList<Item>();
    const auto types = reader.types(answeringTime);
    if (!types)
        return {};

    // Qt offers "text/plain" under X11's own names too, and as UTF-8; what others call so may be ASCII.
    const QString plain = u"text/plain"_s, unicode = u"UTF8_STRING"_s, latin = u"STRING"_s;
    const QString textSource = types->contains(unicode) ? unicode : types->contains(plain) ? plain : latin;
    Item item;
    for (const QString &type : *types) {
        // The other names without a slash are questions to the owner, not content.
        const bool isContent =
            type == secretMark().type || (type.contains(u'/') && type != plain && type != "application/x-qt-image"_L1);
        if ((!isContent && type != textSource) || repeatsPicture(type, *types))
            continue;
        const auto data = reader.read(type, convertingTime);
        if (!data)
            return {};
        if (!data->isEmpty())
            item.representations << Representation{isContent ? type : plain,
                                                   type == latin ? QString::fromLatin1(*data).toUtf8() : *data};
    }
    return QList{item};
}

bool DesktopPasteboard::write(const QList<Item> &items, Board board)
{
    QClipboard &clipboard = *QGuiApplication::clipboard();
    if (board == Board::Selection && !clipboard.supportsSelection())
        return false;
    const QClipboard::Mode mode = board == Board::General ? QClipboard::Clipboard : QClipboard::Selection;
    if (items.isEmpty()) {
        clipboard.clear(mode);
        return true;
    }
    auto *content = new QMimeData;
    for (const auto &[type, data] : items.first().representations)
        content->setData(type, data);
    clipboard.setMimeData(content, mode);
    return true;
}

bool DesktopPasteboard::lend(const QString &text, const QList<Board> &boards, quint32 window,
                             const std::function<bool()> &askForPaste, const std::stop_token &arrived)
{
    XConnection x;
    if (!x.isOpen())
        return false;
    SelectionOffer offer(x, *this, MainThread{m_end.get_token()}, boards);
    if (!offer.take() || !askForPaste())
        return false;
    // A dictated text stays on the clipboard, so a program that asks late still finds it, and the next dictation
    // needn't wait.
    const QByteArray bytes = text.toUtf8();
    return offer.serve(bytes, window, [] { return true; }, offer.clipboardHeld(bytes) ? 50ms : lendingTime, arrived);
}
