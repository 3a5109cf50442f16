#pragma once

#include <variant>
#include <vector>

#include "openaccess/oaAppDef.h"
#include "tovkern/IDatabase.h"

// Products keep values of their own on the objects of the host: for each attribute, which has an id, a number or a
// text. Stored objects hold them in properties whose names follow from both ids.

namespace ponx {
using namespace OpenAccess_4;

class Database;

struct ProdProp {
    int product, attribute;
    std::variant<int, double, AString> value;
};

// The attributes that objects of one kind can have, as far as the databases that were opened define them.
class ProdPropKindTable {
public:
    struct Attribute {
        int product, id;
        const oaAppDef* def;  // of an integer, a double or a string
    };

    // All up to the highest ids (by product; -1: none), in their order. The host learns the defaults of new ones; what
    // it knows already stays.
    const std::vector<Attribute>& Update(oaKind owner, const std::vector<int>& maxIds, tovkern::ProdPropTable& host);

private:
    std::vector<Attribute> mAttributes;
    std::size_t mDefCount = 0;  // of the definitions of the process, so many have been looked at
};

// What the object has, by product and attribute. Values that equal their default are left out, and so are texts that
// differ from it only in case. `kind` is what the host makes of the object.
std::vector<ProdProp> GetProductProperties(Database& database, tovkern::Kind kind, const oaObject* object);
// Gives them to the host's object.
void LoadProdProps(Database& database, tovkern::Kind kind, const oaObject* object, tovkern::IProdPropHolder& target);

// One integer attribute, or its default; false when there is no such attribute of integers.
bool GetProductProperty(const oaGroup* group, int product, int attribute, int& value);

}  // namespace ponx
