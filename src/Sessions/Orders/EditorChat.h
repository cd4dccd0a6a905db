#pragma once

#include "Platform/Facilities/Terminals.h"

/// The chat of an agent that lives in an editor, where there is no terminal to send an order to.
namespace EditorChat {

struct Address
{
    int pid = 0;
    QString titleWord = {}; ///< tells the project's window from the editor's others
};

/// Whether a field with these names and style classes around it is known to be a chat's, and nothing else.
bool isChat(const QStringList &landmarks);

/// Pastes one line into the editor's focused field, if that is an empty chat, and presses Return once the line
/// is read back there. The clipboard stays as it is.
[[nodiscard]] QCoro::Task<TerminalDelivery> sendLine(Address address, QString line,
                                                     Terminals::MayPressReturn mayPressReturn, std::stop_token stop);

} // namespace EditorChat
