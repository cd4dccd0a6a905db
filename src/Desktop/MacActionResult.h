#pragma once

#include "Platform/Cases.h"

#include <QMap>
#include <QString>

#include <optional>

/// How an action on the desktop ended.
struct MacActionResult
{
    enum class Status { Ok, Partial, Blocked, Failed, DuplicateSuppressed };
    using Evidence = QMap<QString, QString>;

    Status status = Status::Ok;
    QString action; ///< as its tool is named: "open_app"
    QString detail;
    Evidence evidence = {};
    std::optional<QString> recovery = {};
    QString made = {}; ///< the file or folder that the action has made or found there
    bool isChange = false; ///< also if its tool usually only reads
    int exitCode = 0; ///< of a command that ran to its end

    static MacActionResult failed(const QString &action, const QString &detail,
                                  const std::optional<QString> &recovery = {}, const Evidence &evidence = {});

    /// What the brain reads: "OK: open_app — Activated Safari. [label=Safari mode=activate]".
    QString toolLine() const;
    QString traceToken() const;
    /// "key=value" for each entry, by key.
    QString evidenceText(QChar separator) const;

    bool operator==(const MacActionResult &) const = default;
};

CASES(MacActionResult::Status, {Ok, u"ok", u"OK"}, {Partial, u"partial", u"PARTIAL"}, {Blocked, u"blocked", u"BLOCKED"},
      {Failed, u"failed", u"FAILED"}, {DuplicateSuppressed, u"duplicateSuppressed", u"DUPLICATE_SUPPRESSED"})
