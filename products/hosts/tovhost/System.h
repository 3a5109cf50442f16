#pragma once

#include "plinth/FileSystem.h"
#include "tovkern/IPontis.h"

// What differs between operating systems. It has files of its own because windows.h defines names such as Polygon.

// Loads the translator from a shared library, which stays loaded. Throws std::runtime_error when there is none.
IPontis& LoadTranslator(const files::Path& file);

// Makes standard output and standard error get the same bytes on every system.
void KeepLineEnds();
