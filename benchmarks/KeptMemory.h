#pragma once

#include <malloc.h>

// A program that includes this keeps the memory that it frees. Otherwise it would give large pieces back to the system
// and ask for them again in each round. That costs more than the work that is measured, and only at large sizes, so it
// would look like growth.
inline const bool k_KeepsMemory = mallopt(M_TRIM_THRESHOLD, -1) && mallopt(M_MMAP_MAX, 0);
