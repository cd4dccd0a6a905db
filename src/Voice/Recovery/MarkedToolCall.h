#pragma once

#include <QString>

/// If a server doesn't know the marks that a model puts around a tool call, the call arrives as the reply's text.
namespace MarkedToolCall {

/// `{"name":…,"arguments":{…}}` if the whole reply is one call in such marks; else the reply itself.
QString asJson(const QString &reply);

} // namespace MarkedToolCall
