/*
 * Builds the list of function descriptions offered to the realtime model, from those entries of
 * the brain's tool table that have a realtime part.
 */
#include "Tools/BrainTool.h"
#include "Voice/Realtime/RealtimeConfiguration.h"

using namespace Qt::StringLiterals;

const QJsonArray &RealtimeConfiguration::tools()
{
    // A static local is initialised once, even if threads race for the first call.
    static const QJsonArray catalog = [] {
        QJsonArray all;
        for (const BrainTool &tool : BrainTools::all()) {
            if (tool.realtime) {
                all << QJsonObject{{"type"_L1, "function"_L1},
                                   {"name"_L1, tool.name.toString()},
                                   {"description"_L1, tool.realtime->description.toString()},
                                   {"parameters"_L1, BrainTools::schema(tool.realtime->parameters)}};
            }
        }
        return all;
    }();
    return catalog;
}
