/*
 * Reads product attributes, which are stored as OpenAccess extension properties whose names hold
 * the ids of product and attribute. Update collects the definitions for one kind of owner and
 * tells the host their defaults, Read takes a value from an object, and LoadProdProps passes the
 * values to the host by type. The table is kept between calls and extended when new definitions
 * have appeared. GetProductProperty looks up a single integer by name without the table.
 */
#include "ProdProps.h"

#include <algorithm>
#include <charconv>

#include "Database.h"
#include "EKUtil.h"
#include "HandlerSet.h"

namespace ponx {

namespace {

constinit HandlerSite k_GetProductProperty{"BaseGetProductProperty_T", "products/translators/Pontis/source/EKUtil",
                                           258};

constexpr std::string_view k_Prefix = "TOVAuto_ProdProp_";

oaString GetPropertyName(int product, int attribute) {
    return std::string(k_Prefix) + std::to_string(product) + "_" + std::to_string(attribute);
}

// The ids of product and attribute in the name of a property; -1 for one that is missing.
std::pair<int, int> GetIds(std::string_view name) {
    // "TOVAuto_ProdProp_3_12" gives 3 and 12, "TOVAuto_ProdProp_3" gives 3 and -1. from_chars
    // leaves its result alone when there are no digits or the number overflows, so -1 remains then
    // too.
    std::pair ids(-1, -1);
    if (!name.starts_with(k_Prefix)) return ids;
    const char* const end = name.data() + name.size();
    const char* const separator = std::from_chars(name.data() + k_Prefix.size(), end, ids.first).ptr;
    if (separator != end) std::from_chars(separator + 1, end, ids.second);
    return ids;
}

AString Decode(const oaString& text) { return {text, i18n::kUTF8OrSystem}; }

tovkern::ProdPropValue GetDefault(const oaAppDef& def) {
    using Value = tovkern::ProdPropValue;
    switch (def.getType()) {
        case oaType::intDef: return {Value::kInt, def.getIntDefault(), 0, {}};
        case oaType::doubleDef: return {Value::kDouble, 0, def.getDoubleDefault(), {}};
        default: return {Value::kString, 0, 0, Decode(def.getStringDefault())};
    }
}

}  // namespace

const std::vector<ProdPropKindTable::Attribute>& ProdPropKindTable::Update(oaKind owner, const std::vector<int>& maxIds,
                                                                           tovkern::ProdPropTable& host) {
    // mDefCount tells how many definitions were looked at. With 40 done and 42 defined, only
    // numbers 40 and 41 are examined.
    if (mDefCount == oaAppDef::getCount()) return mAttributes;
    if (host.size() < maxIds.size()) host.resize(maxIds.size());
    for (; mDefCount < oaAppDef::getCount(); ++mDefCount) {
        const auto [product, id] = GetIds(oaAppDef::getByNumber(mDefCount)->getName());
        // Keeps the indexes into maxIds and host in range. Names without the prefix drop out here
        // too, with -1.
        if (product < 0 || product >= int(maxIds.size()) || id < 0 || id > maxIds[size_t(product)]) continue;
        for (const oaType type : {oaType::intDef, oaType::doubleDef, oaType::stringDef}) {
            const oaAppDef* def = oaAppDef::find(GetPropertyName(product, id), owner, type);
            // A name comes by once for each definition that bears it, whatever its owner or type,
            // so the same definition can be found again; the set lets it in once.
            if (!def || !mDefs.insert(def).second) continue;
            mAttributes.push_back({product, id, def});
            // try_emplace keeps a default that the host has already, also when one id is defined
            // with several types.
            host[size_t(product)].try_emplace(id, GetDefault(*def));
        }
    }
    std::ranges::stable_sort(mAttributes, {}, [](const Attribute& each) { return std::pair(each.product, each.id); });
    return mAttributes;
}

std::optional<ProdProp> ProdPropKindTable::Attribute::Read(const oaObject* object) const {
    if (def->getType() == oaType::intDef) {
        const int value = def->getInt(object);
        // An object without the property yields the default, so a value equal to it counts as not
        // set.
        if (value != def->getIntDefault()) return ProdProp{product, id, value};
    } else if (def->getType() == oaType::doubleDef) {
        const double value = def->getDouble(object);
        if (value != def->getDoubleDefault()) return ProdProp{product, id, value};
    } else {
        const oaString value = def->getString(object);
        if (!value.isEqual(def->getStringDefault(), true)) return ProdProp{product, id, Decode(value)};
    }
    return {};
}

const std::vector<ProdPropKindTable::Attribute>& GetProductAttributes(Database& database, tovkern::Kind kind,
                                                                      oaKind owner) {
    return database.GetProdPropTable(kind).Update(owner, database.GetMaxAttributeIds(),
                                                  database.GetHostDatabase()->GetProdPropTable(kind));
}

void LoadProdProps(Database& database, tovkern::Kind kind, const oaObject* object, tovkern::IProdPropHolder& target) {
    const std::vector<ProdProp> props = GetProductProperties_T(database, kind, object);
    const auto forEach = [&]<class T>(std::type_identity<T>, auto set) {
        for (const ProdProp& prop : props)
            if (const T* value = std::get_if<T>(&prop.value)) (target.*set)(prop.product, prop.attribute, *value);
    };
    forEach(std::type_identity<int>(), &tovkern::IProdPropHolder::SetProdPropInt);
    forEach(std::type_identity<double>(), &tovkern::IProdPropHolder::SetProdPropDouble);
    forEach(std::type_identity<AString>(), &tovkern::IProdPropHolder::SetProdPropString);
}

bool GetProductProperty(const oaGroup* group, int product, int attribute, int& value) {
    return Guarded(k_GetProductProperty, false, [&] {
        EnsureTOVObject_G(group);
        const oaAppDef* def = oaAppDef::find(GetPropertyName(product, attribute), oaKind::group, oaType::intDef);
        // Without a definition, value stays untouched. True means that the definition exists, not
        // that this group has a value of its own.
        if (def) value = def->getInt(group);
        return def != nullptr;
    });
}

}  // namespace ponx
