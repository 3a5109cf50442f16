/*
 * Holds what the objects of a layout know and writes them as lines of text. Item::Write puts down
 * the word and id, then the title, the attributes and the objects below, and the classes supply
 * these parts through GetAttributes, AppendTitle and AppendBelow. Setters mostly turn their
 * arguments into text in the record at once. Links to objects that may be deleted stay pointers
 * until the text is written, so that what is gone by then can be left out.
 */
#include "refhost/Objects.h"

#include <algorithm>

#include "Dravel/ComponentProp.h"
#include "Dravel/PSPadstackDefinition.h"
#include "plinth/TwoWayIndexMap.h"
#include "refhost/Cell.h"

namespace refhost {

std::string Item::GetReference() const { return m_Word + (':' + std::to_string(m_Id)); }

void Item::Write(std::string& text, int level) const {
    AppendLines(text, "\n", level);
    text.append(m_Word).append(1, ' ').append(std::to_string(m_Id));
    AppendTitle(text);
    Record attributes = GetAttributes();
    // GetAttributes returned a copy, so the references go into this text alone and are looked up
    // afresh the next time.
    AddReferences(attributes);
    attributes.Write(text, level);
    AppendBelow(text, level + 1);
}

// The block's text starts an item with a line end, so "\nw=0.002@36" becomes "\nvariable
// w=0.002@36". A line end inside a value can't interfere, because quoting has escaped it. Without
// variables the result is empty.
std::string GetVariableLines(const VariableTable& variables) {
    io::CBlock all;
    variables.Write(all);
    std::string lines;
    for (const char c : Text(all)) lines.append(c == '\n' ? "\nvariable " : std::string(1, c));
    return lines;
}

// The net is a single pointer in the object, so adding an object to a second net takes it out of
// the first.
void Net::AddConnObj(tovkern::IConnObj& object) { dynamic_cast<LayoutItem&>(object).net = this; }

LayoutItem::LayoutItem(const Origin& origin)
    : Item(origin.word, origin.id, origin.memory), layout(origin.layout), net(static_cast<Net*>(origin.net)) {}

// Makes object the single target under key, or leaves none when it is null. ReferAlso adds without
// removing.
void LayoutItem::Refer(const char* key, const tovkern::IConnObj* object) {
    if (m_HasReferences) {
        const auto [first, last] = layout.references.equal_range(this);
        // erase returns the entry after the erased one, so the loop advances in either branch and
        // must not do so again in its head.
        for (auto entry = first; entry != last;)
            entry = entry->second.key == key ? layout.references.erase(entry) : std::next(entry);
    }
    if (object) ReferAlso(key, *object);
}

void LayoutItem::ReferAlso(const char* key, const tovkern::IConnObj& object) {
    layout.references.emplace(this, Reference{key, &object});
    m_HasReferences = true;
}

void LayoutItem::AddReferences(Record& attributes) const {
    if (!m_HasReferences) return;
    const auto [first, last] = layout.references.equal_range(this);
    bool isVoid = false;
    for (auto entry = first; entry != last; ++entry) {
        const auto& [key, object] = entry->second;
        // Noted before the check below, because a void must be recognized even if none of its
        // owners is left.
        isVoid |= key == k_VoidOf;
        if (!GetIfPresent(object)) continue;
        // A copy is needed here: Find returns a view into the record's own text, which Set is
        // about to change.
        const std::string others(attributes.Find(key));
        attributes.Set(key, others.empty() ? Text(object) : others + ',' + Text(object));
    }
    // Without the attribute, a void whose shapes are all gone would look like copper.
    if (isVoid && attributes.Find(k_VoidOf).empty()) attributes.Set(k_VoidOf, "-");
}

void LayoutItem::AppendTitle(std::string& text) const {
    if (net) text.append(" net=").append(net->GetNameText());
}

PadstackDef::PadstackDef(int id, const AString& name, const AString& library) : Item(k_Word, id), nameText(Text(name)) {
    record.Put("library", library);
}

// May be called again, so the former ids are cleared first. A Padstack copies the ids when it is
// made, so a definition set later doesn't reach existing ones.
void PadstackDef::SetDefinition(const PSPadstackDefinition& definition) {
    padLayerIds.clear();
    for (const PSPadstackDefinition::CLayerGeom& layer : definition.GetLayers())
        if (layer.mPad.HasAShape()) padLayerIds.push_back(layer.mId);
    // The empty key makes Record::Write put the lines of the definition straight below the item,
    // without a heading.
    record.Put("", definition);
}

void PadstackDef::SetLibrary(const AString& name, const AString& location) {
    record.Put("library", name);
    record.Put("location", location);
}

// The zone is what layer1 holds above its lowest 20 bits: 3 << 20 | 1 gives 3, and a negative
// layer1 counts as 0.
Padstack::Padstack(int id, Layout& layout, const tovkern::CustomViaDef& definition)
    : Item(k_Word, id),
      zone(std::max(definition.layer1, 0) >> 20),
      range{definition.layer1, definition.layer2},
      m_Layout(layout) {
    if (const auto* padstack = static_cast<const PadstackDef*>(definition.definition)) {
        record.Set("def", padstack->nameText);
        for (const int layer : padstack->padLayerIds) {
            // MapForward gives a negative number for a layer without a mapping, which then keeps
            // its id. With the mapping 3:2, pads on 3 and 5 end up on 2 and 5.
            const int mapped = definition.layerMapping.MapForward(layer);
            padLayerIds.push_back(mapped < 0 ? layer : mapped);
        }
    }
    record.PutLayer("layer1", definition.layer1);
    record.PutLayer("layer2", definition.layer2);
    record.Put("flipped", definition.flipped);
    record.PutLayer("balllayer", definition.solderBallLayer);
    record.Put("ball", definition.solderBall);
    record.Put("drilltop", definition.backDrillLayerTop, definition.backDrillDiameterTop);
    record.Put("drillbottom", definition.backDrillLayerBottom, definition.backDrillDiameterBottom);
    record.Put("layermapping", definition.layerMapping);
    record.Put("padusage", definition.padUsage);
}

tovkern::ILayout* Padstack::GetLayout() const { return &m_Layout; }

bool Padstack::HasPad(int layerId) const { return std::ranges::find(padLayerIds, layerId) != padLayerIds.end(); }

PadstackInstance::PadstackInstance(const Origin& origin, const AString& name, tovkern::IPadstack* definition)
    : Named(origin, name), m_Definition(static_cast<Padstack*>(definition)) {
    if (m_Definition) record.Set("def", Text(m_Definition->GetItemId()));
}

AString PadstackInstance::GetName() const {
    const std::string_view displayed = record.Find("displayed");
    return displayed.empty() ? Named::GetName() : Unquote(displayed);
}

// The name given at creation stays in Named, so renaming to an empty text removes the entry and
// brings that name back.
bool PadstackInstance::Rename(const AString& name, int) {
    record.Put("displayed", name);
    return true;
}

bool PadstackInstance::IsOnLayer(int layerId) const {
    const tovkern::LayerRange range = GetLayerRange();
    return layerId == range.first || layerId == range.last || HasPad(layerId);
}

tovkern::LayerRange PadstackInstance::GetLayerRange() const {
    return m_Definition ? m_Definition->range : tovkern::LayerRange();
}

void PadstackInstance::SetPlacement(const Value& x, const Value& y, const Value& rotation) {
    record.Put("x", x);
    record.Put("y", y);
    record.Put("rotation", rotation);
}

void PadstackInstance::SetScriptFPPinInfo(const AString& name, const SFPPinInfo& info) {
    record.Put("pin:" + Text(name), info);
}

Record PinGroup::GetAttributes() const {
    Record all = record;
    all.Put("members", GetPresent(m_Members));
    return all;
}

Component::Component(const Origin& origin, const AString& name) : Placed(origin, name) {
    if (layout.componentNames) layout.componentNames->Add(name);
}

bool Component::Rename(const AString& name, int extra) {
    if (isGone) return false;
    if (layout.componentNames) {
        // GetName still gives the old name here, so this must come before Placed::Rename. A
        // component that is gone gave up its name in Delete and mustn't do so twice.
        layout.componentNames->Remove(GetName());
        layout.componentNames->Add(name);
    }
    return Placed::Rename(name, extra);
}

void Component::Delete() {
    if (!isGone && layout.componentNames) layout.componentNames->Remove(GetName());
    isGone = true;
}

void Component::SetCellMaster(tovkern::ILayout* master) {
    record.Set("master", master ? static_cast<Layout*>(master)->cell.GetReference() : "");
}

Record PortInstance::GetAttributes() const {
    Record all = record;
    if (GetIfPresent(&m_Component)) all.Set("component", Text(m_Component.GetId()));
    return all;
}

void ComponentGroup::SetComponentProp(const tov::ComponentProp* properties) {
    m_Properties = properties ? properties->Clone() : nullptr;
}

// The first member that is a padstack instance decides, whatever the ranges of later ones. A group
// without such a member gets a default range.
tovkern::LayerRange ComponentGroup::GetLayerRange() const {
    for (const tovkern::IConnObj* member : GetMembers())
        if (const auto* instance = dynamic_cast<const tovkern::IPadstackInstance*>(member))
            return instance->GetLayerRange();
    return {};
}

Record ComponentGroup::GetAttributes() const {
    Record all = GroupOf::GetAttributes();
    // SetComponentProp doesn't write the properties, since callers may still edit them.
    if (m_Properties) all.Put("properties", *m_Properties);
    return all;
}

void LayoutText::SetText(const AString& text, const AString& font, int justification, int weight, const Value& height,
                         const VTransformation& placement, int flag) {
    record.Put("at", placement);
    record.Put("flag", flag);
    record.Put("font", font);
    record.Put("height", height);
    record.Put("justification", justification);
    record.Put("text", text);
    record.Put("weight", weight);
}

void EdgeTerminal::AppendBelow(std::string& text, int level) const {
    for (const tovkern::IEdge* edge : m_Edges)
        if (edge) dynamic_cast<const Item&>(*edge).Write(text, level);
}

Record BundleTerminal::GetAttributes() const {
    Record all = record;
    // A null member keeps its place as "-", as in viaterm:1,-,edgeterm:2.
    all.Put("members", GetMembers());
    return all;
}

void PadstackEdge::Set(tovkern::IPadstackInstance* instance, int layerId, const geom::Arc& arc) {
    // Kept as a pointer, unlike the arc, so that the edge can show "-" once the instance is gone.
    m_Object = instance;
    record.Set("arc", Text(arc));
    record.PutLayer("layer", layerId);
}

void PrimitiveEdge::Set(tovkern::IPrimitive* primitive, double x, double y) {
    m_Object = primitive;
    record.Set("at", Text(x) + ',' + Text(y));
}

}  // namespace refhost
