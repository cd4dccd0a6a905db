#include "Voice/SentenceEnds.h"

#include "Platform/Expression.h"

qsizetype SentenceEnds::first(const QString &text)
{
    // A full stop behind these is part of the word.
    static const Expression end(
        uR"((?:(?<!\p{L})(?:\p{L}\.\s?)+\p{L}\.\s)" // a.m., e.g., U.S., z. B.
        uR"(|(?<!\p{L})[A-HJ-Z]\.\s)"
        uR"(|(?<!\p{L})(?i:mrs?|ms|dr|prof|st|jr|sr|sra|dra|vs|cf|ca|approx|incl|resp|etc|fig|eq|vol|bzw|usw|ggf|evtl|inkl|max|min|jan|feb|aug|sept?|oct|okt|nov|dec|dez)\.\s)"
        uR"(|(?<=[\w,;:]\s)(?i:nos?|nr|núm|pp?)\.\s(?=\d))" // at the start of a sentence "No." is an answer
        uR"(|(?<=[\w,;:(]\s)\p{Lu}\p{L}{1,2}\.\s(?=\d))" // "Abs. 3", "Ch. 2"
        uR"(|^\s*\d+\.\s)" // of a list
        uR"(|(?i:\b(?:am|der|die|das|den|dem|des|vom|zum|beim|im|ab|bis|seit|jeden)\s+)\d{1,2}\.\s)" // "am 3. Oktober"
        uR"()(*SKIP)(*FAIL))"
        uR"(|[.!?…]++["'”’»)*_]*+\s++(?=[^\s\p{Ll}])|[。！？]++[」』”）]*+\s*+(?=\S)|\n\s*\n\s*|\n\s*+(?=(?:[-*•#|>`]|\d+[.)]\s)))");
    return std::max<qsizetype>(end->match(text).capturedEnd(), 0);
}
