#pragma once

#include "Platform/Facilities/KeyEvent.h"
#include "Platform/StopScope.h"
#include "Platform/Pending.h"

#include <QCoroTask>
#include <QObject>

class DictationController;

/// Lets the user read and correct a spoken turn before it goes to the assistant.
class TalkReview : public QObject
{
public:
    explicit TalkReview(DictationController &dictation) : m_dictation(dictation) {}
    ~TalkReview() override;

    /// The text to send; none if the turn is dropped, or a newer review takes its place. There is no time limit.
    [[nodiscard]] QCoro::Task<std::optional<QString>> requestTalkApproval(QString transcript, std::stop_token stop);
    /// Ends the review, unless its draft is blank.
    void confirmApproval();
    void cancelApproval();

private:
    using Approval = Pending<std::optional<QString>>;

    QString cleaned(const QString &transcript) const;
    void enterTalkApproval(const QString &text);
    void handleKey(KeyEvent &event);
    void close(const std::optional<QString> &answer);

    DictationController &m_dictation;
    std::optional<Approval> m_approval;
    QMetaObject::Connection m_keyMonitor;
    bool m_isUserElsewhere = false; ///< and has typed there since the review began
    StopScope m_life;
};
