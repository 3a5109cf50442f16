#pragma once

#include <malloc.h>

// In a program that includes this, freed memory stays. Else only the large sizes would pay for getting it back from the
// system in each round, which costs more than their work and looks like growth.
inline const bool k_KeepsMemory = mallopt(M_TRIM_THRESHOLD, -1) && mallopt(M_MMAP_MAX, 0);
