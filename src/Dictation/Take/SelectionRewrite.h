#pragma once

#include "Platform/Result.h"

#include <QCoroTask>
#include <QString>

#include <stop_token>

/// Changes a selected text as the user says. The spoken instruction itself never takes the text's place.
namespace SelectionRewrite {

struct Refusal
{
    QString reason;
};

/// A change of letter case, which needs no brain; none for any other request.
std::optional<QString> applyRewrite(const QString &source, const QString &instruction);

/// The new text. Only a change of letter case needs no brain.
[[nodiscard]] QCoro::Task<Result<QString, Refusal>> rewritten(QString source, QString instruction,
                                                              std::stop_token stop);

} // namespace SelectionRewrite
