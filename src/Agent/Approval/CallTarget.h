#pragma once

#include "Desktop/Control/DesktopMacTools.h"
#include "Platform/Storage/FileStamp.h"
#include "Safety/HostCommand.h"
#include "Sessions/Orders/PreparedOrder.h"

#include <QString>

#include <memory>
#include <optional>

/// What a call acts on, found before anybody is asked about it. A yes holds for exactly this.
struct CallTarget
{
    enum Effect {
        Usual, ///< what its tool's record says
        Harmless, ///< it looks, selects or stops
        Anything, ///< a command: no grant covers it
    };

    QString place = {}; ///< as the user calls it: "Claude in lantern", "plan.txt – Mousepad", or a path
    QString identity = {}; ///< of the place, whatever it is called by now
    QString message = {}; ///< of the dialog that it answers: "Discard all changes?"
    QString question = {}; ///< of the card; if empty, the tool's record asks
    std::optional<QString> details = {}; ///< all that the user says yes to; if none, the arguments
    Effect effect = Usual;
    bool needsClick = false; ///< a yes may be misheard
    bool holdsUsersText = false; ///< a field for several lines, or a cell: a yes for another field doesn't cover it
    QString text = {}; ///< in the field as the user was asked: a yes replaces no other
    std::optional<FileStamp> file = {}; ///< the same for a file

    // What was found, for the tool's code.
    std::shared_ptr<const PreparedOrder> order = {};
    std::optional<DesktopAXService::Match> control = {};
    std::optional<DesktopMacTools::Cell> at = {}; ///< on which the press of a control acts
    std::optional<HostCommand> command = {};
};
