/*
 * Describes the rows of a menu of brains as plain data: each kind of row has its own type, and the
 * variant lets one ordered list hold them all.
 */
#pragma once

#include "Settings/BrainChoice.h"
#include "Settings/SettingsChoices.h"

#include <variant>

namespace BrainMenuRows {

struct Status
{
    QString text;
};

struct Provider
{
    BrillhavenSettings::LLMProvider provider;
    bool checked;
};

struct Recent
{
    BrainChoice choice;
    bool checked;
};

struct Separator
{
};

struct ChooseModel
{
};

} // namespace BrainMenuRows

using BrainMenuRow = std::variant<BrainMenuRows::Status, BrainMenuRows::Provider, BrainMenuRows::Recent,
                                  BrainMenuRows::Separator, BrainMenuRows::ChooseModel>;
