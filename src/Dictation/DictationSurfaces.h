#pragma once

#include <QCoroTask>
#include <QString>

#include <functional>
#include <optional>
#include <stop_token>

/// The panel that shows how a dictation goes. These are the answers while there is none.
class DictationOverlay
{
public:
    virtual ~DictationOverlay() = default;

    virtual void show() {}
    virtual void hide() {}
    /// Fits it to its text and to the island, if it has been shown before.
    virtual void refresh() {}
};

/// What dictation asks of the first-run setup. These are the answers while there is none.
class DictationWizard
{
public:
    virtual ~DictationWizard() = default;

    virtual bool isWizardTutorialOpen() const { return false; }
    virtual bool isWizardTypePasteDrillActive() const { return false; }
    virtual QString tutorialDraft() const { return {}; }
    virtual void setTutorialDraft(const QString &) {}
    virtual void evaluateTypePasteDrillCompletion() {}

    virtual bool isTalkConfirmDrillActive() const { return false; }
    virtual void setTutorialTalkDraft(const QString &) {}
    virtual void ingestTalkDrillTranscript(const QString &) {}
};

/// What dictation asks of the floating companion. These are the answers while there is none.
class DictationHud
{
public:
    virtual ~DictationHud() = default;

    virtual bool shouldReceivePressToType() const { return false; }
    virtual void appendDictatedText(const QString &) {}
    /// The text to send; none if the user drops it.
    virtual QCoro::Task<std::optional<QString>> presentTalkReview(QString, std::stop_token) { co_return std::nullopt; }
};

/// What dictation asks of the application's state.
struct DictationHooks
{
    std::function<bool()> islandChatFieldFocused = [] { return false; };
    /// Sends what stands in the chat's field, with the text behind it. False if a busy chat keeps it there.
    std::function<bool(const QString &)> onIslandChatDictation = [](const QString &) { return true; };
    /// For a dictation that begins. False while the talk key is held.
    std::function<bool()> freeMicrophone = [] { return true; };
    /// True if the companion reviews spoken turns in place of the island.
    std::function<bool()> shouldSkipTalkConfirm = [] { return false; };
    std::function<void()> onTalkApprovalPresented = [] {};
};
