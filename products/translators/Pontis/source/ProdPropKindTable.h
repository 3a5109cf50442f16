#pragma once

#include <optional>
#include <vector>

#include "openaccess/oaAppDef.h"

namespace ponx {

// The product attributes that objects of one kind can carry, as far as the open designs define them. Their names follow
// from product and attribute, so all possible names are tried once and only what was found is kept.
struct ProdPropKindTable {
    struct Attribute {
        int product, id;
        const OpenAccess_4::oaAppDef* def;
    };
    // By product and id. None until it is first asked for, and again after a design was opened that may define more.
    std::optional<std::vector<Attribute>> attributes;
};

}  // namespace ponx
