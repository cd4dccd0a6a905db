#pragma once

#include "Sessions/Orders/ContinueSessionWork.h"

/// An order to an agent as it will go out. It is composed once, and after the yes exactly its `text` is sent.
struct PreparedOrder
{
    QString addressee; ///< as the user knows it: "Claude in lantern"; empty where no agent is meant
    QString text = {}; ///< all that the agent gets; empty if the agent is only stopped or opened
    QString request = {}; ///< what the text asks for, as a card shows it: without the frame that each order has
    QString mark = {}; ///< a part of the text, see `OrderReceipt`
    ContinueSessionWork work;
};
