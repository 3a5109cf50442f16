#pragma once

#include <filesystem>

#include "tovkern/IPontis.h"

// The translator of a shared library, which stays loaded. Throws std::runtime_error when there is none.
IPontis& LoadTranslator(const std::filesystem::path& file);
