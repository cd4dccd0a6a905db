/*
 * Asks the X server for the settings of its input devices, over a connection that lasts for one
 * call, and lets the first touchpad found decide. Whatever can't be found out comes back as false.
 */
#include "Platform/Facilities/TouchPad.h"

#include "Platform/Linux/X11/XConnection.h"

#include <xcb/xinput.h>

/// The state of a switch of the device; none if it has no such switch.
static std::optional<bool> switchOf(const XConnection &x, xcb_input_device_id_t device, std::string_view name)
{
    // The length counts units of four bytes, so 1 is enough for the single byte read below.
    const auto asked = xcb_input_xi_get_property(x.xcb(), device, false, x.atom(name), XCB_ATOM_INTEGER, 0, 1);
    const auto property = x.reply(xcb_input_xi_get_property_reply, asked);
    if (!property || property->format != 8 || property->num_items == 0)
        return std::nullopt;
    return *static_cast<const uint8_t *>(xcb_input_xi_get_property_items(property.get())) != 0;
}

bool TouchPad::scrollsNaturally()
{
    const XConnection x;
    if (!x.isOpen())
        return false;
    // XInput 2 wants to hear the client's version before its other requests; the answer isn't
    // needed.
    xcb_discard_reply(x.xcb(), xcb_input_xi_query_version(x.xcb(), 2, 2).sequence);
    const auto all = x.reply(xcb_input_xi_query_device_reply, xcb_input_xi_query_device(x.xcb(), XCB_INPUT_DEVICE_ALL));
    if (!all)
        return false;
    for (auto device = xcb_input_xi_query_device_infos_iterator(all.get()); device.rem;
         xcb_input_xi_device_info_next(&device)) {
        // Only the presence of the tapping switch matters here, not whether it is on.
        const bool isTouchPad = device.data->type == XCB_INPUT_DEVICE_TYPE_SLAVE_POINTER
            && switchOf(x, device.data->deviceid, "libinput Tapping Enabled").has_value();
        if (isTouchPad)
            return switchOf(x, device.data->deviceid, "libinput Natural Scrolling Enabled").value_or(false);
    }
    return false;
}
