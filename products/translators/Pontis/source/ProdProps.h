#pragma once

#include <optional>
#include <unordered_set>
#include <variant>
#include <vector>

#include "EKUtil.h"
#include "openaccess/oaAppDef.h"
#include "tovkern/IDatabase.h"

// Products keep values of their own on the objects of the host. Each value is a number or a text, known by the ids of
// the product and of its attribute. Stored objects hold it in a property whose name is made of both ids.

namespace ponx {
using namespace OpenAccess_4;

class Database;

struct ProdProp {
    int product, attribute;
    std::variant<int, double, AString> value;
};

// The attributes that objects of one kind can have, according to the databases that were opened so far.
class ProdPropKindTable {
public:
    struct Attribute {
        int product, id;
        const oaAppDef* def;  // defines an integer, a double or a string

        // Empty when the value is the default, or a text that differs from the default only in case.
        std::optional<ProdProp> Read(const oaObject* object) const;
    };

    // All attributes up to the highest id of each product (-1: it has none), sorted by product and id. The host's table
    // gets the defaults of new attributes, and keeps the defaults that it already has. Definitions outlive their
    // database, and the next database may define the same attribute with another type. The result then holds the
    // attribute once for each type, in the order in which the types were found.
    const std::vector<Attribute>& Update(oaKind owner, const std::vector<int>& maxIds, tovkern::ProdPropTable& host);

private:
    std::vector<Attribute> mAttributes;
    std::unordered_set<const oaAppDef*> mDefs;  // the definitions of mAttributes
    std::size_t mDefCount = 0;                  // how many definitions of the process have been looked at
};

// The attributes that stored objects of the kind `owner` can have. `kind` is what the host makes of them.
const std::vector<ProdPropKindTable::Attribute>& GetProductAttributes(Database& database, tovkern::Kind kind,
                                                                      oaKind owner);

// The product properties of a stored object, sorted by product and attribute. `kind` is what the host makes of it.
template <class Owner>
std::vector<ProdProp> GetProductProperties_T(Database& database, tovkern::Kind kind, const Owner* object) {
    EnsureTOVObject_G(object);
    std::vector<ProdProp> found;
    for (const ProdPropKindTable::Attribute& attribute : GetProductAttributes(database, kind, object->getKind())) {
        if (!found.empty() && found.back().product == attribute.product && found.back().attribute == attribute.id)
            continue;
        if (std::optional<ProdProp> prop = attribute.Read(object)) found.push_back(std::move(*prop));
    }
    return found;
}
// Gives the product properties of a stored object to the host's.
void LoadProdProps(Database& database, tovkern::Kind kind, const oaObject* object, tovkern::IProdPropHolder& target);

// Reads one integer attribute, or its default. False when no integer attribute is defined under these ids.
bool GetProductProperty(const oaGroup* group, int product, int attribute, int& value);

}  // namespace ponx
