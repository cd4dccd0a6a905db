/*
 * Covers the X screen with one bright window and reads pixels back from the root, to tell by their
 * colour whether another program has painted there. Each object has its own X connection, which
 * its window and queries go through and which the destructor closes. The same pixel reading finds
 * a patch of hair colour, and the compositor can be ended through the selection it owns.
 */
#pragma once

#include <xcb/xcb.h>

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <optional>
#include <string_view>

/// A bright surface over the whole screen. It shows what programs paint above it.
class Backdrop
{
public:
    Backdrop()
    {
        // The values must stand in the order of the mask's bits: back pixel, then
        // override-redirect, which keeps window managers from moving or framing the window.
        const uint32_t values[] = {colour, true};
        const xcb_window_t window = xcb_generate_id(m_x);
        xcb_create_window(m_x, XCB_COPY_FROM_PARENT, window, m_screen.root, 0, 0, m_screen.width_in_pixels,
                          m_screen.height_in_pixels, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                          XCB_CW_BACK_PIXEL | XCB_CW_OVERRIDE_REDIRECT, values);
        // Only queued here; waiting for a reply, as isCovered does, sends it.
        xcb_map_window(m_x, window);
    }
    // The server destroys the window along with its connection. A copy would close the same
    // connection twice, hence no copying.
    ~Backdrop() { xcb_disconnect(m_x); }
    Backdrop(const Backdrop &) = delete;
    Backdrop &operator=(const Backdrop &) = delete;

    /// Whether something stands at the top centre of the screen.
    bool isCovered() const { return isCovered(int16_t(m_screen.width_in_pixels / 2), 2); }
    bool isCovered(int16_t x, int16_t y) const
    {
        const auto asked = xcb_get_image(m_x, XCB_IMAGE_FORMAT_Z_PIXMAP, m_screen.root, x, y, 1, 1, ~0u);
        const std::unique_ptr<xcb_get_image_reply_t, decltype(&std::free)> image(
            xcb_get_image_reply(m_x, asked, nullptr), std::free);
        // A read that fails counts as covered. The mask drops the byte that carries no colour, so
        // 0xff40c0ff still equals 0x40c0ff.
        return !image || (*reinterpret_cast<const uint32_t *>(xcb_get_image_data(image.get())) & 0xffffff) != colour;
    }

    xcb_rectangle_t whole() const { return {0, 0, m_screen.width_in_pixels, m_screen.height_in_pixels}; }

    /// The first pixel in that area that has the mint of the default avatar's hair, and so has the one below it.
    std::optional<xcb_point_t> findFace(xcb_rectangle_t area) const
    {
        const auto asked =
            xcb_get_image(m_x, XCB_IMAGE_FORMAT_Z_PIXMAP, m_screen.root, area.x, area.y, area.width, area.height, ~0u);
        const std::unique_ptr<xcb_get_image_reply_t, decltype(&std::free)> image(
            xcb_get_image_reply(m_x, asked, nullptr), std::free);
        // A pixel is four bytes: blue, green, red and one unused. The three distances are added
        // up, so red 0x82, green 0xd4, blue 0xc5 gives 3 + 2 + 3 = 8 and matches, while a sum of
        // 12 does not.
        const auto isHair = [&image](int index) {
            const uint8_t *pixel = xcb_get_image_data(image.get()) + 4 * index;
            return std::abs(pixel[2] - 0x7f) + std::abs(pixel[1] - 0xd6) + std::abs(pixel[0] - 0xc2) < 12;
        };
        // The last row is left out, as it has none below to compare with. Pixels go row by row: in
        // an area 520 wide, index 1050 is column 10 of row 2.
        for (int index = 0; image && index < area.width * (area.height - 1); ++index) {
            if (isHair(index) && isHair(index + area.width))
                return xcb_point_t{int16_t(area.x + index % area.width), int16_t(area.y + index / area.width)};
        }
        return {};
    }

    /// From now on the desktop paints transparent parts of windows black.
    void endCompositor() const
    {
        constexpr std::string_view name = "_NET_WM_CM_S0";
        const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> selection(
            xcb_intern_atom_reply(m_x, xcb_intern_atom(m_x, false, uint16_t(name.size()), name.data()), nullptr),
            std::free);
        const std::unique_ptr<xcb_get_selection_owner_reply_t, decltype(&std::free)> compositor(
            xcb_get_selection_owner_reply(m_x, xcb_get_selection_owner(m_x, selection->atom), nullptr), std::free);
        xcb_kill_client(m_x, compositor->owner);
        // No reply is awaited here that would send the request.
        xcb_flush(m_x);
    }

private:
    static constexpr uint32_t colour = 0x40c0ff;
    xcb_connection_t *m_x = xcb_connect(nullptr, nullptr);
    // Points into data owned by the connection, so m_x must be declared first and this ends with
    // the disconnect.
    const xcb_screen_t &m_screen = *xcb_setup_roots_iterator(xcb_get_setup(m_x)).data;
};
