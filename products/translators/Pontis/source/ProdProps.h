#pragma once

#include <optional>
#include <unordered_set>
#include <variant>
#include <vector>

#include "EKUtil.h"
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

        // None where the object has the default, or a text that differs from it only in case.
        std::optional<ProdProp> Read(const oaObject* object) const;
    };

    // All up to the highest ids (by product; -1: none), in their order. The host learns the defaults of new ones; what
    // it knows already stays. Definitions outlive their database, and the next may have another type of data: such an
    // attribute stands here once for each type, as they were found.
    const std::vector<Attribute>& Update(oaKind owner, const std::vector<int>& maxIds, tovkern::ProdPropTable& host);

private:
    std::vector<Attribute> mAttributes;
    std::unordered_set<const oaAppDef*> mDefs;  // of those
    std::size_t mDefCount = 0;                  // of the definitions of the process, so many have been looked at
};

// The attributes of the stored objects of which the host makes this kind.
const std::vector<ProdPropKindTable::Attribute>& GetProductAttributes(Database& database, tovkern::Kind kind,
                                                                      oaKind owner);

// What the object has, by product and attribute. `kind` is what the host makes of the object.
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
// Gives them to the host's object.
void LoadProdProps(Database& database, tovkern::Kind kind, const oaObject* object, tovkern::IProdPropHolder& target);

// One integer attribute, or its default; false when there is no such attribute of integers.
bool GetProductProperty(const oaGroup* group, int product, int attribute, int& value);

}  // namespace ponx
