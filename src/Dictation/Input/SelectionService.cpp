#include "Dictation/Input/SelectionService.h"

#include "Dictation/Input/FocusedField.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"

QCoro::Task<std::optional<QString>> SelectionService::readSelectedText(std::optional<int> targetPID)
{
    const QString selected = co_await Background::ResultOf([targetPID] {
        const auto field = FocusedField::of(targetPID);
        const auto text = field ? field->text() : std::nullopt;
        return text && text->selection ? text->value.mid(text->selection->location, text->selection->length)
                                       : QString();
    });
    co_return selected.isEmpty() ? std::nullopt : std::optional(selected);
}

QCoro::Task<Written> SelectionService::replaceSelectedText(QString text, std::optional<int> targetPID)
{
    co_return co_await Background::ResultOf([text, targetPID] {
        const auto field = FocusedField::of(targetPID);
        return field ? Platform::current().accessibility->replaceSelection(field->element, text) : Written::No;
    });
}
