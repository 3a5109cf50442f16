#pragma once

#include "plinth/Value.h"

// The text that names the frequencies of a sweep: single ones, and ranges of four words, with blanks between them.
//
//     LIN  start stop step    evenly spaced; the stop belongs to it even if no step hits it
//     LINC start stop count   this many frequencies, evenly spaced
//     DEC  start stop count   this many for each factor of 10; OCT: for each factor of 2; ESTP: for each factor of e
//
//     std::vector<double> hertz;
//     ParseFrequencySweep(L"0Hz DEC 1MHz 1GHz 10 LIN 1GHz 5 0.25", hertz);
//
// A LIN range that falls needs a negative step. If no step leads from the start towards the stop, as when both are the
// same, the range gives only the stop, and not even that if no frequency came before it.
//
// Keywords may have any case; a range with an unknown keyword gives no frequencies. A number without a unit is in
// the current unit. At first that is the unit of the first number. If the start of a range has a unit, that becomes the
// current one. As long as there is no current unit, numbers are SI.

// Thrown, as an int, for a text or range that can't be swept.
inline constexpr int k_BadSweep = 1;
inline constexpr int k_MostCountedPoints = 32000;     // the largest count of a range
inline constexpr size_t k_MostSweepPoints = 1000000;  // the most that one call adds

// Adds the frequencies of the text, in SI, to the list, and sorts the whole list. If frequencies differ only by
// rounding, it keeps the first. Returns the size of the list. Throws for a range that is cut short, unreadable or too
// large, and for a logarithmic range that does not lie above 0. The list then holds what was added before, unsorted.
int ParseFrequencySweep(const AString& text, std::vector<double>& frequencies);

// Appends each single frequency and each range as a text of its own. Skips other words, and ends at a range that is cut
// short. Returns the size of the list.
int ParseFrequencySweepStrings(const AString& text, std::vector<AString>& parts);

// Translates a text of older files, "Linear Step: Start=1GHz, Stop=2GHz, Step size=0.1GHz; ...", into the words above.
AString ConvertLegacySweepText(const AString& text);

// These two append points in SI. Numbers without a unit are in `unit`. GetLinearStepValues includes the stop only if
// a step hits it.
void GetLinearCountValues(double start, double stop, int count, int unit, std::vector<double>& points);
void GetLinearStepValues(const FloatValue& start, const FloatValue& stop, const FloatValue& step, int unit,
                         std::vector<double>& points);

bool IsFrequencyLess_F(double a, double b);  // by more than rounding
