#pragma once

#include "Platform/Facilities/SystemSpeech.h"

#include <QThreadPool>

/// Recognizes English only. It ignores hints, as it can't tell how an unknown word sounds.
class SphinxSpeech : public SystemSpeech
{
public:
    bool canRecognize(const QString &locale) const override;
    QString defaultLocale() const override;
    Result<QString, Failure> recognize(std::span<const float> samples, const QString &locale, const QStringList &hints,
                                       std::stop_token stop) override;
    std::unique_ptr<LiveRecognition> listen(const QStringList &locales,
                                            std::function<void(const QString &)> onText) override;

private:
    QThreadPool m_listeners; ///< each is busy for as long as the user speaks
};
