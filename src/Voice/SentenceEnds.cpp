#include "Voice/SentenceEnds.h"

#include "Platform/Expression.h"

qsizetype SentenceEnds::first(const QString &text)
{
    // The first rows, up to "FAIL", are full stops that end no sentence.
    static const Expression end(
        uR"((?:(?<!\p{L})(?:\p{L}\.\s?)+\p{L}\.\s)" // a.m., e.g., U.S., z. B.
        uR"(|(?<!\p{L})[A-HJ-Z]\.\s)" // "J. Smith"; "I." ends "So do I."
        // "Dr. Smith", "approx. 5", "bzw. morgen"
        uR"(|(?<!\p{L})(?i:mrs?|ms|dr|prof|st|jr|sr|sra|dra|vs|cf|ca|approx|incl|resp|etc|fig|eq|vol|bzw|usw|ggf|evtl|inkl|max|min|jan|feb|aug|sept?|oct|okt|nov|dec|dez)\.\s)"
        uR"(|(?<=[\w,;:]\s)(?i:nos?|nr|núm|pp?)\.\s(?=\d))" // at the start of a sentence "No." is an answer
        uR"(|(?<=[\w,;:(]\s)\p{Lu}\p{L}{1,2}\.\s(?=\d))" // "Abs. 3", "Ch. 2"
        uR"(|^\s*\d+\.\s)" // "2. " of a list
        uR"(|(?i:\b(?:am|der|die|das|den|dem|des|vom|zum|beim|im|ab|bis|seit|jeden)\s+)\d{1,2}\.\s)" // "am 3. Oktober"
        uR"()(*SKIP)(*FAIL))"
        uR"(|[.!?…]++["'”’»)*_]*+\s++(?=[^\s\p{Ll}]))" // "It works. Next", "(Really?) Yes"
        uR"(|[。！？]++[」』”）]*+\s*+(?=\S))"
        uR"(|\n\s*\n\s*)" // an empty line
        uR"(|\n\s*+(?=(?:[-*•#|>`]|\d+[.)]\s)))"); // the next line is a list item, a heading, a table or the like
    return std::max<qsizetype>(end->match(text).capturedEnd(), 0);
}
