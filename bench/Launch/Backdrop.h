#pragma once

#include <xcb/xcb.h>

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string_view>

/// A bright surface over the whole screen. It shows what programs paint above it.
class Backdrop
{
public:
    Backdrop()
    {
        const uint32_t values[] = {colour, true};
        const xcb_window_t window = xcb_generate_id(m_x);
        xcb_create_window(m_x, XCB_COPY_FROM_PARENT, window, m_screen.root, 0, 0, m_screen.width_in_pixels,
                          m_screen.height_in_pixels, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                          XCB_CW_BACK_PIXEL | XCB_CW_OVERRIDE_REDIRECT, values);
        xcb_map_window(m_x, window);
    }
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
        return !image || (*reinterpret_cast<const uint32_t *>(xcb_get_image_data(image.get())) & 0xffffff) != colour;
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
        xcb_flush(m_x);
    }

private:
    static constexpr uint32_t colour = 0x40c0ff;
    xcb_connection_t *m_x = xcb_connect(nullptr, nullptr);
    const xcb_screen_t &m_screen = *xcb_setup_roots_iterator(xcb_get_setup(m_x)).data;
};
