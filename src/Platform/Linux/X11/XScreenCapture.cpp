/*
 * Copies a part of the X screen into an image, over a connection that lasts for this one call. The
 * area is cut to the screen, its pixels are fetched from the root window and converted, and the
 * pointer, if wanted, is asked for afterwards and painted on top. Under Wayland, or when no pixels
 * can be had, the base class answers instead.
 */
#include "Platform/Linux/X11/XScreenCapture.h"

#include "Platform/Linux/X11/XConnection.h"

#include <QPainter>

#include <xcb/xfixes.h>

using namespace Qt::StringLiterals;

static void drawPointer(xcb_connection_t *x, QImage &image, QPoint origin)
{
    if (const auto *fixes = xcb_get_extension_data(x, &xcb_xfixes_id); !fixes || !fixes->present)
        return;
    // The server refuses other XFixes requests until the client has named its version. The order
    // alone counts, so the answer is dropped.
    xcb_discard_reply(x, xcb_xfixes_query_version(x, 4, 0).sequence);
    const XReply<xcb_xfixes_get_cursor_image_reply_t> cursor(
        xcb_xfixes_get_cursor_image_reply(x, xcb_xfixes_get_cursor_image(x), nullptr));
    if (!cursor)
        return;
    const QImage shape(reinterpret_cast<const uchar *>(xcb_xfixes_get_cursor_image_cursor_image(cursor.get())),
                       cursor->width, cursor->height, QImage::Format_ARGB32_Premultiplied);
    // The server tells where the hot spot is, not the corner: with the pointer at (500, 300), its
    // hot spot at (4, 2) and a picture that begins at (400, 200), the shape goes to (96, 98).
    QPainter(&image).drawImage(QPoint(cursor->x - cursor->xhot, cursor->y - cursor->yhot) - origin, shape);
}

Result<QImage, QString> XScreenCapture::picture(const QRect &area, Pointer pointer) const
{
    // This picture gets a connection of its own: on a shared one key presses would have to wait for its megabytes.
    int screenNumber = 0;
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> x(xcb_connect(nullptr, &screenNumber),
                                                                         xcb_disconnect);
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY") || xcb_connection_has_error(x.get()))
        return ScreenCapture::picture(area, pointer);
    auto roots = xcb_setup_roots_iterator(xcb_get_setup(x.get()));
    for (; screenNumber > 0; --screenNumber)
        xcb_screen_next(&roots);

    const QRect part = area & QRect(0, 0, roots.data->width_in_pixels, roots.data->height_in_pixels);
    const auto asked = xcb_get_image(x.get(), XCB_IMAGE_FORMAT_Z_PIXMAP, roots.data->root, qint16(part.x()),
                                     qint16(part.y()), quint16(part.width()), quint16(part.height()), ~0u);
    const XReply<xcb_get_image_reply_t> pixels(xcb_get_image_reply(x.get(), asked, nullptr));
    if (!pixels || part.isEmpty())
        return ScreenCapture::picture(area, pointer);
    // Both formats below take four bytes a pixel and no padding here, so 100 x 50 pixels must come
    // as 20000 bytes.
    if (pixels->depth < 24 || xcb_get_image_data_length(pixels.get()) != 4 * part.width() * part.height())
        return u"The screen's colour depth is not supported"_s;

    // The bits beside the colours are undefined.
    QImage image = QImage(xcb_get_image_data(pixels.get()), part.width(), part.height(),
                          pixels->depth == 30 ? QImage::Format_RGB30 : QImage::Format_RGB32)
                       .convertToFormat(QImage::Format_RGB888);
    // The conversion has copied the pixels, so the image outlives the reply that they came in.
    if (pointer == Pointer::Shown)
        drawPointer(x.get(), image, part.topLeft());
    return image;
}
