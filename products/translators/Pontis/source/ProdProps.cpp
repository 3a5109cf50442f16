#include "ProdProps.h"

#include "Database.h"
#include "HandlerSet.h"

namespace ponx {

namespace {

constinit HandlerSite k_GetProductProperty{"BaseGetProductProperty_T", "products/translators/Pontis/source/EKUtil",
                                           258};

oaString GetPropertyName(int product, int attribute) {
    return "TOVAuto_ProdProp_" + std::to_string(product) + "_" + std::to_string(attribute);
}

const oaAppDef* FindDef(oaKind owner, int product, int attribute) {
    const oaString name = GetPropertyName(product, attribute);
    for (const oaType type : {oaType::intDef, oaType::doubleDef, oaType::stringDef})
        if (const oaAppDef* def = oaAppDef::find(name, owner, type)) return def;
    return nullptr;
}

AString Decode(const oaString& text) { return {text, i18n::kUTF8OrSystem}; }

tovkern::ProdPropValue GetDefault(const oaAppDef& def) {
    switch (def.getType()) {
        case oaType::intDef: return {0, def.getIntDefault(), 0, {}};
        case oaType::doubleDef: return {1, 0, def.getDoubleDefault(), {}};
        default: return {2, 0, 0, Decode(def.getStringDefault())};
    }
}

}  // namespace

const std::vector<ProdPropKindTable::Attribute>& ProdPropKindTable::Update(oaKind owner, const std::vector<int>& maxIds,
                                                                           tovkern::ProdPropTable& host) {
    if (mDefCount == oaAppDef::getCount()) return mAttributes;
    mDefCount = oaAppDef::getCount();
    if (host.size() < maxIds.size()) host.resize(maxIds.size());
    std::vector<Attribute> attributes;
    auto known = mAttributes.begin();
    for (int product = 0; product < int(maxIds.size()); ++product) {
        for (int id = 0; id <= maxIds[size_t(product)]; ++id) {
            if (known != mAttributes.end() && known->product == product && known->id == id) {
                attributes.push_back(*known++);
            } else if (const oaAppDef* def = FindDef(owner, product, id)) {
                attributes.push_back({product, id, def});
                host[size_t(product)].try_emplace(id, GetDefault(*def));
            }
        }
    }
    mAttributes = std::move(attributes);
    return mAttributes;
}

std::vector<ProdProp> GetProductProperties(Database& database, tovkern::Kind kind, const oaObject* object) {
    std::vector<ProdProp> found;
    const auto add = [&](const ProdPropKindTable::Attribute& attribute, auto value) {
        found.push_back({attribute.product, attribute.id, std::move(value)});
    };
    const auto& attributes = database.GetProdPropTable(kind).Update(object->getKind(), database.GetMaxAttributeIds(),
                                                                    database.GetHostDatabase()->GetProdPropTable(kind));
    for (const ProdPropKindTable::Attribute& attribute : attributes) {
        const oaAppDef& def = *attribute.def;
        if (def.getType() == oaType::intDef) {
            const int value = def.getInt(object);
            if (value != def.getIntDefault()) add(attribute, value);
        } else if (def.getType() == oaType::doubleDef) {
            const double value = def.getDouble(object);
            if (value != def.getDoubleDefault()) add(attribute, value);
        } else {
            const oaString value = def.getString(object);
            if (!value.isEqual(def.getStringDefault(), true)) add(attribute, Decode(value));
        }
    }
    return found;
}

void LoadProdProps(Database& database, tovkern::Kind kind, const oaObject* object, tovkern::IProdPropHolder& target) {
    const std::vector<ProdProp> props = GetProductProperties(database, kind, object);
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
        const oaAppDef* def = oaAppDef::find(GetPropertyName(product, attribute), oaKind::group, oaType::intDef);
        if (def) value = def->getInt(group);
        return def != nullptr;
    });
}

}  // namespace ponx
