#pragma once

#include "plinth/Value.h"

// The text that names the frequencies of a sweep: single ones, and ranges of four words, with blanks between them.
//
//     LIN  start stop step    evenly spaced; the stop ends them even where no step hits it
//     LINC start stop count   so many, evenly spaced
//     DEC  start stop count   so many for each factor of 10; OCT likewise for 2, ESTP for e
//
//     std::vector<double> hertz;
//     ParseFrequencySweep(L"0Hz DEC 1MHz 1GHz 10 LIN 1GHz 5 0.25", hertz);
//
// Keywords may have any case; a range with an unknown one gives nothing. A number without a unit counts in the current
// one: at first that of the first number, later that of the last start which has one. Before any unit numbers are SI.

// What is thrown, as an int, for a text or range that can't be swept.
inline constexpr int k_BadSweep = 1;
inline constexpr int k_MostCountedPoints = 32000;     // in the count of a range
inline constexpr size_t k_MostSweepPoints = 1000000;  // that one call makes

// Adds the frequencies of the text, in SI, to those in the list, sorts them all and keeps the first of those that are
// equal but for rounding. Answers their number. Throws for a range that is cut short, unreadable or too large, and for
// a logarithmic one that does not lie above 0; the list then holds what came before, unsorted.
int ParseFrequencySweep(const AString& text, std::vector<double>& frequencies);

// Appends each single frequency and each range as a text of its own, skips other words, and ends at a range that is cut
// short. Answers the size of the list.
int ParseFrequencySweepStrings(const AString& text, std::vector<AString>& parts);

// "Linear Step: Start=1GHz, Stop=2GHz, Step size=0.1GHz; ..." of older files in the words above.
AString ConvertLegacySweepText(const AString& text);

// Append points in SI. Numbers without a unit count in `unit`. Steps include the stop only when one hits it.
void GetLinearCountValues(double start, double stop, int count, int unit, std::vector<double>& points);
void GetLinearStepValues(const FloatValue& start, const FloatValue& stop, const FloatValue& step, int unit,
                         std::vector<double>& points);

bool IsFrequencyLess_F(double a, double b);  // by more than rounding
