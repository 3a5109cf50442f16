#pragma once

#include "plinth/FileSystem.h"
#include "tovkern/IPontis.h"

// What differs between operating systems. It stands apart since windows.h claims names such as Polygon.

// The translator in a shared library, which stays loaded. Throws std::runtime_error when there is none.
IPontis& LoadTranslator(const files::Path& file);

// Standard output and standard error get the same bytes everywhere.
void KeepLineEnds();
