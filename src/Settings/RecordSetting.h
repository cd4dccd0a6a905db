#pragma once

#include "Platform/Json.h"
#include "Settings/BrillhavenSettings.h"

/// A record or a list of records, stored as the bytes of its JSON. Its default is a new `Record`.
template<typename Record>
struct RecordSetting
{
    QStringView key;

    Record operator()() const
    {
        const QByteArray stored = BrillhavenSettings::liveStore().bytes(key).value_or(QByteArray());
        return Json::as<Record>(Json::parse(stored)).value_or(Record());
    }

    void set(const Record &record) const { BrillhavenSettings::persist(Json::text(Json::from(record)), key); }
};
