/*
 * The functions ignore their arguments and return a null pointer or empty strings.
 */
#include "refhost/Engineering.h"

namespace refhost {

std::shared_ptr<CFastPolygon> Copy(const CFastPolygon&) { return nullptr; }
std::string Lines(const CFastPolygon&) { return {}; }
std::string Text(const geom::Arc&) { return {}; }

}  // namespace refhost
