#include "Agent/Tools/ToolResultVerification.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

/// The tools resolve their arguments by rules of their own, so only the path in the result can be trusted.
static std::optional<QString> missingPath(const Expression &resultLine, const QString &result)
{
    const QString path = resultLine->match(result).captured(1);
    return path.isEmpty() || QFileInfo::exists(path) ? std::nullopt : std::optional(path);
}

std::optional<QString> ToolResultVerification::verify(const QString &tool, const QJsonObject &args,
                                                      const QString &result)
{
    const QString lower = result.toLower();
    if (Text::startsWithAny(result, {u"BLOCKED:", u"BLOCKED (", u"FAILED:"})
        || Text::containsAny(lower, {u"not found", u"failed", u"unavailable", u"error", u"denied"}))
        return std::nullopt;
    const bool isOK = result.startsWith("OK:"_L1);

    if (Text::isAmong(tool, {u"write_file", u"write", u"edit"})) {
        static const Expression written(uR"((?s)\AOK: write_file — (.+) \(\d+ chars\))");
        if (const auto path = missingPath(written, result))
            return u"VERIFICATION: path still missing on disk after %1: %2"_s.arg(tool, *path);
    } else if (tool == "create_folder"_L1) {
        static const Expression created(uR"(\AOK (?:created|already exists \(directory\)): (.+))");
        if (const auto path = missingPath(created, result))
            return u"VERIFICATION: folder not found after create_folder: "_s + *path;
    } else if (tool == "open_terminal"_L1) {
        if (args["command"_L1].toString().trimmed().isEmpty() && (isOK || lower.contains("opened"_L1))
            && !Text::containsAny(lower, {u"bare shell", u"open_grok"}))
            return u"NOTE: bare Terminal shell only. For Grok CLI use open_grok."_s;
    } else if (tool == "open_grok"_L1) {
        if (!Text::containsAny(lower, {u"grok", u"terminal"}))
            return u"VERIFICATION: open_grok result did not mention Grok/Terminal — confirm it launched."_s;
    } else if (tool == "continue_session"_L1) {
        if (!isOK && !lower.contains("typed into"_L1)
            && Text::containsAny(lower, {u"clipboard only", u"clipboard-only"}))
            return u"VERIFICATION: paste method was clipboard-only — do not claim live Cursor handoff."_s;
    } else if (Text::isAmong(tool, {u"open_app", u"reveal_in_finder", u"open_path", u"open_url"})) {
        if (!isOK && !result.startsWith("PARTIAL:"_L1)
            && !Text::containsAny(lower, {u"opened", u"revealed", u"activated", u"frontmost"}))
            return u"VERIFICATION: %1 result did not look like a successful open — confirm UI."_s.arg(tool);
    }
    return std::nullopt;
}
