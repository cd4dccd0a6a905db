/*
 * Compares two grey pictures of a window to tell whether a run of changed pixels looks like newly
 * shown text of a certain length. `picture` fetches the pixels from the X server, at construction
 * and again for each `maySeem`, and `areIn` cuts the difference into rows and then into stretches
 * of columns. A stretch has to be wide enough for the letters; if one shows the same sign over and
 * over, the whole answer is no.
 */
#include "Platform/Linux/Terminals/NewWords.h"

#include "Platform/Linux/X11/XConnection.h"

#include <numeric>

namespace {

struct Span
{
    int first, last;
    int length() const { return last - first + 1; }
};

} // namespace

/// The stretches of `count` places that hold something, where a gap is longer than `widestGap`.
template<typename Holds>
static QList<Span> spans(int count, int widestGap, Holds holds)
{
    QList<Span> found;
    for (int at = 0; at < count; ++at) {
        if (!holds(at))
            continue;
        // With a `widestGap` of 2, changes at 5 and 7 share a span, while those at 5 and 8 make
        // two.
        if (found.isEmpty() || at - found.last().last > widestGap)
            found << Span{at, at};
        found.last().last = at;
    }
    return found;
}

/// At both ends there may have been a cursor. Browsers draw each sign at its own fraction of a pixel.
static bool isOneSignRepeated(const QImage &image, Span rows, Span columns)
{
    constexpr double mostDeviation = 0.45; // most words have more than 0.6
    constexpr int widestSign = 80;
    const auto repeatsAfter = [&](int width) {
        // One width is left out at each end, and one more is needed for the shifted partner. As
        // the loop below stops at a quarter of the columns, at least `width` pixels remain, so the
        // mean never divides by zero.
        const int length = columns.length() - 3 * width;
        int drawn = 0, deviating = 0;
        for (int y = rows.first; y <= rows.last; ++y) {
            const uchar *line = image.constScanLine(y) + columns.first + width;
            const int mean = std::accumulate(line, line + length, 0) / length;
            for (int x = 0; x < length; ++x) {
                drawn += std::abs(line[x] - mean);
                deviating += std::abs(line[x] - line[x + width]);
            }
        }
        // In an even area both sums are 0, and 0 < 0 does not count as a repetition.
        return deviating < mostDeviation * drawn;
    };
    for (int width = 3; width <= std::min(columns.length() / 4, widestSign); ++width) {
        if (repeatsAfter(width))
            return true;
    }
    return false;
}

// Both pictures must have the same size and one byte per pixel, as rows are compared over the
// width of `before`.
bool NewWords::areIn(const QImage &before, const QImage &after, qsizetype letters)
{
    constexpr int highestSign = 40;
    constexpr double narrowestSign = 0.4; // for its height
    // In heights of a sign: five letters must be wider than 2 heights, so 32 pixels in a row of
    // 16, and from eight letters on it stays at 3.
    const double width = std::min(3., narrowestSign * double(letters));
    const auto hasChanged = [&](int x, int y) { return before.constScanLine(y)[x] != after.constScanLine(y)[x]; };
    const auto hasLineChanged = [&](int y) {
        return !std::equal(before.constScanLine(y), before.constScanLine(y) + before.width(), after.constScanLine(y));
    };
    bool areThere = false;
    for (const Span rows : spans(after.height(), 2, hasLineChanged)) {
        const int height = std::min(rows.length(), highestSign);
        const auto hasColumnChanged = [&](int x) {
            for (int y = rows.first; y <= rows.last; ++y) {
                if (hasChanged(x, y))
                    return true;
            }
            return false;
        };
        for (const Span columns : spans(after.width(), 2 * height, hasColumnChanged)) {
            if (columns.length() <= width * height)
                continue;
            if (isOneSignRepeated(after, rows, columns))
                return false; // whatever else has changed: browsers show a key beside the address then, and move that
            areThere = true;
        }
    }
    return areThere;
}

bool NewWords::maySeem() const
{
    const QImage now = picture();
    // In doubt the answer is yes: without a picture, or with one of another size, nothing can be
    // compared. A missing first picture has the size 0 by 0 and so ends here too.
    return now.isNull() || now.size() != m_before.size() || areIn(m_before, now, m_letters);
}

QImage NewWords::picture() const
{
    const XConnection x;
    const auto frame = x.reply(xcb_get_geometry_reply, xcb_get_geometry(x.xcb(), m_window));
    if (!frame || frame->depth < 24)
        return {};
    const auto pixels =
        x.reply(xcb_get_image_reply,
                xcb_get_image(x.xcb(), XCB_IMAGE_FORMAT_Z_PIXMAP, m_window, 0, 0, frame->width, frame->height, ~0u));
    // Exactly four bytes per pixel is what the RGB32 image below reads; any other layout gives no
    // picture.
    if (!pixels || xcb_get_image_data_length(pixels.get()) != 4 * frame->width * frame->height)
        return {};
    // This image only borrows the buffer of the reply. The conversion makes a copy that outlives
    // `pixels`.
    return QImage(xcb_get_image_data(pixels.get()), frame->width, frame->height, QImage::Format_RGB32)
        .convertToFormat(QImage::Format_Grayscale8);
}
