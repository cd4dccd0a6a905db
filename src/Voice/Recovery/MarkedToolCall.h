#pragma once

#include <QString>

/// Where a server doesn't know a model's own marks around a tool call, the call arrives as the reply's text.
namespace MarkedToolCall {

/// `{"name":…,"arguments":{…}}` if the whole reply is one call in such marks; else the reply.
QString asJson(const QString &reply);

} // namespace MarkedToolCall
