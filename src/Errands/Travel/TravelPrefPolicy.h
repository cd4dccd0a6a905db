#pragma once

#include "Errands/Travel/TravelBrief.h"

struct ChatInlinePrompt;

/// What is still to be asked about a trip, and how.
namespace TravelPrefPolicy {

/// In the order in which they are asked for. A search needs the first three.
enum class Field { Origin, Destination, DepartDate, TripType, ReturnDate, Passengers, TimeWindow };
CASES(Field, {Origin, u"origin", u"Which city are you flying from?"},
      {Destination, u"destination", u"Where do you want to fly to?"},
      {DepartDate, u"departDate", u"What date do you want to leave? Use the date picker."},
      {TripType, u"tripType", u"One-way or round trip?"},
      {ReturnDate, u"returnDate", u"What day do you come back? Use the date picker."},
      {Passengers, u"passengers", u"How many passengers?"},
      {TimeWindow, u"timeWindow", u"Early, morning, afternoon, evening, or any time?"})

QList<Field> missingFields(const TravelBrief &brief);
inline QString speakAsk(Field field)
{
    return Cases::label(field);
}

/// Seven lines.
QString formatBriefChat(const TravelBrief &brief);
/// The card on which the user fills in the rest.
ChatInlinePrompt travelPrefs(const TravelBrief &brief, const QDateTime &now);

} // namespace TravelPrefPolicy
