#pragma once

#include "Sessions/Orders/ContinueSessionWork.h"

/// An order to an agent as it will go out. It is composed once: a card shows `text`, and after the yes exactly that is sent.
struct PreparedOrder
{
    QString addressee; ///< as the user knows it: "Claude in lantern"; empty where no agent is meant
    QString text = {}; ///< all that the agent gets; empty if the agent is only stopped or opened
    QString mark = {}; ///< a part of the text, see `OrderReceipt`; none in one of the agent's own commands
    ContinueSessionWork work;
};
