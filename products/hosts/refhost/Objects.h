/*
 * Stores what callers set on the objects of a layout and gives it back as text. A setter mostly
 * turns its argument into an attribute of the object's Record; a typed member is kept beside it
 * only where something has to be read back or worked out later. Item provides hooks for title,
 * attributes, references and lower lines, and the templates and classes above it fill them in.
 * Objects point to each other with plain pointers. Deletion for good therefore only sets isGone,
 * and lists and references leave such objects out when they are read.
 */
#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "plinth/Value.h"
#include "refhost/Outline.h"
#include "refhost/Record.h"
#include "tovkern/ICell.h"
#include "tovkern/ILayout.h"

// The objects of the host. Each is made of a few layers of templates over its interface. The interface stays the first
// base, so that a pointer to it has the same address as one to the object.
namespace refhost {
class Layout;

// Something that is written as a line "word id title attributes", with more lines below it.
class Item {
public:
    // Only the pointer to the word is kept, so it must outlive the item; the static k_Word arrays
    // do. The record takes its memory from the given resource, which must outlive the item too.
    Item(const char* word, int id, std::pmr::memory_resource* memory = std::pmr::new_delete_resource())
        : record(memory), m_Word(word), m_Id(id) {}
    // Virtual because a layout destroys its objects through pointers to Item, both in its pool and
    // among its edges.
    virtual ~Item() = default;

    int GetItemId() const { return m_Id; }
    std::string GetReference() const;  // word:id
    void Write(std::string& text, int level) const;
    // Classes that have no layer keep this answer.
    virtual bool IsOnLayer(int /*layerId*/) const { return false; }

    Record record;

private:
    virtual void AppendTitle(std::string& /*text*/) const {}
    // Returns a copy, so that a subclass can add attributes that are worked out at the time of
    // writing. The stored record stays as it is, and writing twice does not add them twice.
    virtual Record GetAttributes() const { return record; }
    virtual void AddReferences(Record& /*attributes*/) const {}
    virtual void AppendBelow(std::string& /*text*/, int /*level*/) const {}

    const char* m_Word;  // a constant
    int m_Id;

public:
    bool isGone = false;  // deleted for good: no list and no text shows it, but pointers to it stay valid
};

// Adds the product properties to an interface. They live in the record that Base must bring along,
// and Base's constructors are passed on unchanged.
template <class I, class Base = Item>
class WithProps : public I, public Base {
public:
    using Base::Base;

    bool SetProdPropInt(int product, int attribute, int value) final { return Set(product, attribute, value); }
    bool SetProdPropDouble(int product, int attribute, double value) final { return Set(product, attribute, value); }
    bool SetProdPropString(int product, int attribute, const AString& value) final {
        return Set(product, attribute, value);
    }
    bool GetProdPropInt(int product, int attribute, int& value) const final {
        return this->record.GetProperty(product, attribute, value);
    }
    bool GetProdPropDouble(int product, int attribute, double& value) const final {
        return this->record.GetProperty(product, attribute, value);
    }
    bool GetProdPropString(int product, int attribute, AString& value) const final {
        return this->record.GetProperty(product, attribute, value);
    }

private:
    // One body serves the three types: the value becomes text here, so the record has a single
    // form to store. The result is true in every case, as this host refuses no property.
    bool Set(int product, int attribute, const auto& value) {
        this->record.SetProperty(product, attribute, PropertyText(value));
        return true;
    }
};

// Adds a table of variables to an interface or to a class built on one, whose constructors it
// passes on.
template <class I>
class WithVariables : public I {
public:
    using I::I;

    void AddToNameSpace(VariableNameSpace& names) const override { names.Add(variables); }
    void ReadVariables(const io::CBlock& propList) final {
        VariableNameSpace names;  // while this exists, expressions find the variables in it
        // A virtual call: a cell overrides it to put in the variables of its database too, so its
        // expressions can use both. It has to come before Read, which evaluates against these
        // names.
        this->AddToNameSpace(names);
        variables.Read(propList);
    }
    // An unknown name gives an empty string. A caller that must tell it from a variable with empty
    // text asks GetVariable, which returns null.
    AString GetVariableString(const AString& name) const final {
        const Variable* variable = GetVariable(name);
        return variable ? variable->GetValue().GetValueText() : AString();
    }
    const Variable* GetVariable(const AString& name) const final { return variables.Find(name).get(); }

    VariableTable variables;
};

std::string GetVariableLines(const VariableTable& variables);  // "variable name=value", one a line

// What all constructors of objects need.
struct Origin {
    Layout& layout;
    const char* word;
    int id;
    // null for an object without a net
    tovkern::INet* net;
    std::pmr::memory_resource* memory = std::pmr::new_delete_resource();  // for what the object holds
};

// A net is a plain Item and not a LayoutItem: it lies on no net itself and has no attributes that
// name other objects.
class Net final : public WithProps<tovkern::INet> {
public:
    static constexpr char k_Word[] = "net";
    // Object gives this constant to its subclasses. A net does not derive from Object and has to
    // state it itself.
    static constexpr tovkern::Kind k_Kind = tovkern::kNet;
    // The name is put in quotes once here, not at each place that shows it.
    Net(const Origin& origin, const AString& name)
        : WithProps(origin.word, origin.id, origin.memory), m_NameText(Text(name)) {}

    const std::string& GetNameText() const { return m_NameText; }  // in quotes

    void AddConnObj(tovkern::IConnObj& object) override;
    void SetIsDeleted(bool on) override { record.Put("deleted", on); }
    void SetColor(int color) override { record.Put("color", color); }
    void SetFlag(int flag) override { record.Put("flag", flag); }

private:
    void AppendTitle(std::string& text) const override { text.append(1, ' ').append(m_NameText); }

    std::string m_NameText;
};

inline constexpr char k_VoidOf[] = "voidof";  // the attribute that names the shapes from which a void is cut out

// An object that belongs to a layout and may lie on a net. Attributes that name other objects are
// kept as pointers outside the record and turned into text only on writing. An object deleted
// after it was referred to can thus still be left out.
class LayoutItem : public Item {
    bool m_HasReferences = false;  // the references themselves lie in the layout, since few objects have any

public:
    explicit LayoutItem(const Origin& origin);

    // Refer sets an attribute that names another object, and ReferAlso adds one more object to it. The text leaves out
    // objects that were deleted for good.
    void Refer(const char* key, const tovkern::IConnObj* object);  // null: removes the attribute
    // For an attribute that can name several objects: a void cut out of two shapes gets one call
    // for each, and voidof names both.
    void ReferAlso(const char* key, const tovkern::IConnObj& object);

    // A mark that can be taken back, unlike isGone. GetIfPresent and GetPresent pay no attention
    // to it.
    bool isDeleted = false;
    Layout& layout;
    Net* net;  // null: none

protected:
    // Open to subclasses, which combine it with their own part: Named puts the name before it,
    // Primitive puts the layer after it.
    void AppendTitle(std::string& text) const override;

private:
    // Final, so subclasses add attributes of their own through GetAttributes instead.
    void AddReferences(Record& attributes) const final;
};

template <class I, tovkern::Kind kind>
class Object : public WithProps<I, LayoutItem> {
public:
    static constexpr tovkern::Kind k_Kind = kind;
    using WithProps<I, LayoutItem>::WithProps;

    tovkern::Kind GetKind() const final { return kind; }
    int GetId() const final { return this->GetItemId(); }
    AString GetName() const override { return {}; }
    // An object without a name cannot be renamed and says so with false. Named replaces both this
    // and GetName.
    bool Rename(const AString&, int) override { return false; }
    // The body stands in Layout.h: here Layout is only declared, so the compiler does not yet know
    // that it converts to ILayout.
    tovkern::ILayout& GetLayout() const final;
    tovkern::INet* GetNet() const final { return this->net; }
    bool IsDeleted() const final { return this->isDeleted; }
    // Both places have to change together: the member answers IsDeleted, and the record supplies
    // the text. The second argument has no effect.
    void SetIsDeleted(bool on, int) final {
        this->isDeleted = on;
        this->record.Put("deleted", on);
    }
    // Nothing is freed or taken out of lists, since other objects may hold pointers to this one.
    // Readers have to go through GetIfPresent or GetPresent to pass over it.
    void Delete() override { this->isGone = true; }
    void SetOAProps(const std::map<AString, AString>& properties) final {
        // The prefix keeps these names apart from the host's own keys: a property named color does
        // not touch the attribute color.
        for (const auto& [name, value] : properties) this->record.Put("oa:" + Text(name), value);
    }
};

template <class I, tovkern::Kind kind>
class Named : public Object<I, kind> {
public:
    // The characters of the name come from the same memory as the rest of the object, so the name
    // is first made empty with that resource and then assigned.
    Named(const Origin& origin, const AString& name) : Object<I, kind>(origin), m_Name(origin.memory) {
        m_Name.Assign(name.UTF8());
    }

    AString GetName() const override { return {m_Name.Get(), i18n::kUTF8}; }
    // Any name is accepted, even an empty one or one already in use, and the number has no effect.
    bool Rename(const AString& name, int) override {
        m_Name.Assign(name.UTF8());
        return true;
    }

private:
    void AppendTitle(std::string& text) const final {
        // The qualified call avoids the virtual one on purpose. PadstackInstance overrides GetName
        // to return a displayed name, while the title has to show the name stored here. An empty
        // name adds nothing, not even the blank.
        if (!m_Name.Get().empty()) text.append(1, ' ').append(Text(Named::GetName()));
        LayoutItem::AppendTitle(text);
    }

    TightText m_Name;  // UTF-8
};

// Null for an object that was deleted for good.
template <class T>
T* GetIfPresent(T* object) {
    // The interface and Item are unrelated bases of the same object, so only a dynamic_cast leads
    // from one to the other. It is a cast to a reference: an object that is not an Item throws
    // std::bad_cast instead of counting as deleted.
    return object && !dynamic_cast<const Item&>(*object).isGone ? object : nullptr;
}

// The objects of a list that were not deleted for good.
template <class T>
std::vector<T*> GetPresent(const std::vector<T*>& objects) {
    // Null entries are kept, and so is the order: from a, null, b with b deleted for good, the
    // result is a, null. Callers must be ready for null.
    std::vector<T*> present;
    for (T* object : objects)
        if (!object || !dynamic_cast<const Item&>(*object).isGone) present.push_back(object);
    return present;
}

// Vias and pins.

class PadstackDef final : public tovkern::IPadstackDef, public Item {
public:
    static constexpr char k_Word[] = "padstackdef";
    PadstackDef(int id, const AString& name, const AString& library);

    void SetDefinition(const PSPadstackDefinition& definition) override;
    void SetLibrary(const AString& name, const AString& location) override;
    void SetModTime(std::int64_t time) override { record.Put("modtime", time); }
    void SetModified(bool on) override { record.Put("modified", on); }

    const std::string nameText;
    // Numbered as in the padstack definition, unlike the member of the same name in Padstack.
    std::vector<int> padLayerIds;

private:
    void AppendTitle(std::string& text) const override { text.append(1, ' ').append(nameText); }
};

// A via definition as one cell sees it, with its pads and its range given in layers of that cell.
// Instances point to it and ask it about pads.
class Padstack final : public tovkern::IPadstack, public Item {
public:
    static constexpr char k_Word[] = "viadef";
    Padstack(int id, Layout& layout, const tovkern::CustomViaDef& definition);

    int GetZone() const override { return zone; }
    tovkern::ILayout* GetLayout() const override;
    bool HasPad(int layerId) const;

    int zone = 0;
    tovkern::LayerRange range;
    std::vector<int> padLayerIds;  // layers of the cell, not of the padstack definition

private:
    Layout& m_Layout;
};

class PadstackInstance final : public Named<tovkern::IPadstackInstance, tovkern::kPadstackInstance> {
public:
    static constexpr char k_Word[] = "via";
    // The definition arrives as an interface but is kept as a Padstack, so it has to be one that
    // this host made, or null.
    PadstackInstance(const Origin& origin, const AString& name, tovkern::IPadstack* definition);

    // The displayed name, or the name given to the constructor if there is none.
    AString GetName() const override;
    bool Rename(const AString& name, int) override;
    bool IsOnLayer(int layerId) const override;

    tovkern::IPadstack* GetDefinition() const override { return m_Definition; }
    tovkern::LayerRange GetLayerRange() const override;
    // Takes a layer of the cell. Without a definition there is no pad on any layer.
    bool HasPad(int layerId) const override { return m_Definition && m_Definition->HasPad(layerId); }
    void SetPlacement(const Value& x, const Value& y, const Value& rotation) override;
    void SetHoleDiameter(const Value& diameter) override { record.Put("hole", diameter); }
    void SetHoleOverride(bool on, const Value& diameter) override { record.Put("holeoverride", on, diameter); }
    void SetIsLayoutPin(bool on) override { record.Put("layoutpin", on); }
    void SetScriptFPPinInfo(const AString& name, const SFPPinInfo& info) override;

private:
    Padstack* m_Definition;
};

class PinGroup final : public Named<tovkern::IPinGroup, tovkern::kPinGroup> {
public:
    static constexpr char k_Word[] = "pingroup";
    using Named::Named;

    // Keeps the address and does not look for duplicates: an instance added twice is in the list
    // twice.
    void AddPadstackInstance(tovkern::IPadstackInstance& instance) override { m_Members.push_back(&instance); }
    void SetColor(int color) override { record.Put("color", color); }

private:
    Record GetAttributes() const override;

    std::vector<tovkern::IPadstackInstance*> m_Members;
};

// Classes of nets.

template <class I, tovkern::Kind kind>
class NetList : public Named<I, kind> {
public:
    using Named<I, kind>::Named;

    // Takes the pointer as it is, with no check for null or for a net that is already in the list.
    void AddNet(tovkern::INet* member) final { nets.push_back(member); }
    void SetDescription(const AString& text) final { this->record.Put("description", text); }

protected:
    // Open to subclasses because a differential pair replaces the whole list.
    std::vector<tovkern::INet*> nets;

private:
    // The list joins a copy of the record on each call, so nets added after an earlier write
    // appear in the next one.
    Record GetAttributes() const final {
        Record all = this->record;
        all.Put("nets", nets);
        return all;
    }
};

class NetClass final : public NetList<tovkern::INetClass, tovkern::kNetClass> {
public:
    static constexpr char k_Word[] = "netclass";
    using NetList::NetList;
};

class DifferentialPair final : public NetList<tovkern::IDifferentialPair, tovkern::kDifferentialPair> {
public:
    static constexpr char k_Word[] = "diffpair";
    using NetList::NetList;

    // Replaces the list where AddNet lengthens it: after AddNet(a) and SetNets(b, c) the pair
    // holds b and c. A null net still takes its place, so there are two entries in any case.
    void SetNets(tovkern::INet* first, tovkern::INet* second) override { nets = {first, second}; }
};

// Components and groups.

template <class I, tovkern::Kind kind>
class Placed : public Named<I, kind> {
public:
    using Named<I, kind>::Named;

    // Until SetLayerId is called, the layer is kNoLayer and no real layer matches.
    bool IsOnLayer(int layerId) const final { return m_LayerId == layerId; }
    int GetLayerId() const final { return m_LayerId; }
    // The member answers queries and the record supplies the text, so a change has to reach both.
    // The same holds for the type below.
    void SetLayerId(int layerId) final {
        m_LayerId = layerId;
        this->record.PutLayer("layer", layerId);
    }
    int GetComponentType() const final { return m_Type; }
    void SetComponentType(int type) final {
        m_Type = type;
        this->record.Put("type", type);
    }
    void SetTransform(const VTransformation& placement) final { this->record.Put("at", placement); }
    void SetTransform3D(const VTransform3D& placement) final { this->record.Put("at3d", placement); }
    // Goes through Refer and not into the record, so that the text can leave the object out if it
    // is deleted later. Null takes the attribute away.
    void SetRelativeTo(tovkern::IConnObj* object) final { this->Refer("relativeto", object); }
    void SetDefinition(const AString& name, const AString& cosimDefName) final {
        this->record.Put("def", name);
        this->record.Put("cosimdef", cosimDefName);
    }
    void SetVendorFile(const AString& file) final { this->record.Put("vendorfile", file); }
    void SetRLC(const AString& text) final { this->record.Put("rlc", text); }
    void SetSolveIndependent(bool on) final { this->record.Put("solveindependent", on); }
    void SetShadowWeight(int weight) final { this->record.Put("shadowweight", weight); }
    void SetFlag(int flag) final { this->record.Put("flag", flag); }

private:
    int m_LayerId = tovkern::kNoLayer;
    int m_Type = 0;
};

class Component final : public Placed<tovkern::IComponent, tovkern::kComponent> {
public:
    static constexpr char k_Word[] = "component";
    Component(const Origin& origin, const AString& name);

    // The layout can keep a count of component names in componentNames. The versions of Rename and
    // Delete in Named and Object know nothing of that count, so a component has its own.
    bool Rename(const AString& name, int extra) override;
    void Delete() override;
    bool MustSolveIndependent() const override { return mustSolveIndependent; }
    void SetCellMaster(tovkern::ILayout* master) override;
    void SetLayerMapping(const base::TwoWayIndexMap& mapping) override { record.Put("layermapping", mapping); }
    void SetParameters(const io::CBlock& propList) override { record.Put("parameters", propList); }
    void SetIs3D(bool on) override { record.Put("3d", on); }
    void SetCircuitElement(int type, int status) override { record.Put("circuitelement", type, status); }
    void SetZOffset(const Value& offset) override { record.Put("zoffset", offset); }
    void SetDrawData(const AString& data) override { record.Put("drawdata", data); }

    // What MustSolveIndependent returns. SetSolveIndependent only records an attribute and does
    // not change it.
    bool mustSolveIndependent = false;
};

class PortInstance final : public Named<tovkern::IPortInstance, tovkern::kPortInstance> {
public:
    static constexpr char k_Word[] = "portinstance";
    PortInstance(const Origin& origin, const AString& name, const tovkern::IComponent& component)
        : Named(origin, name), m_Component(component) {}

private:
    Record GetAttributes() const override;

    // A reference, so a port instance cannot exist without its component. It stays good after the
    // component is deleted, as deletion leaves the object in memory.
    const tovkern::IComponent& m_Component;
};

template <class I>
class GroupOf : public Placed<I, tovkern::kGroup> {
public:
    using Placed<I, tovkern::kGroup>::Placed;

    // The list keeps each member for good, even one that is deleted later; GetMembers filters it
    // each time it is asked.
    void AddMember(tovkern::IConnObj& object) final { m_Members.push_back(&object); }
    std::vector<tovkern::IConnObj*> GetMembers() const final { return GetPresent(m_Members); }
    void SetColor(int color) final { this->record.Put("color", color); }

protected:
    // Not final, so that ComponentGroup can supply attributes of its own. Going through GetMembers
    // keeps members that were deleted for good out of the text, while those merely marked as
    // deleted stay in it.
    Record GetAttributes() const override {
        Record all = this->record;
        all.Put("members", GetMembers());
        return all;
    }

private:
    std::vector<tovkern::IConnObj*> m_Members;
};

class Group final : public GroupOf<tovkern::IGroup> {
public:
    static constexpr char k_Word[] = "group";
    using GroupOf::GroupOf;
};

class ComponentGroup final : public GroupOf<tovkern::IComponentGroup> {
public:
    static constexpr char k_Word[] = "componentgroup";
    using GroupOf::GroupOf;

    // Null until properties are set. The group remains the owner, so the pointer is good only
    // while m_Properties holds the same object.
    tov::ComponentProp* GetComponentProp() const override { return m_Properties.get(); }
    void SetComponentProp(const tov::ComponentProp* properties) override;
    tovkern::LayerRange GetLayerRange() const override;

private:
    Record GetAttributes() const override;

    std::shared_ptr<tov::ComponentProp> m_Properties;
};

class MaterialGroup final : public GroupOf<tovkern::IMaterialGroup> {
public:
    static constexpr char k_Word[] = "materialgroup";
    using GroupOf::GroupOf;

    void SetMaterial(const AString& name, const Value& thickness, int closureType) override {
        record.Put("material", name);
        record.Put("thickness", thickness);
        record.Put("closure", closureType);
    }
};

class ClipPlaneGroup final : public GroupOf<tovkern::IClipPlaneGroup> {
public:
    static constexpr char k_Word[] = "clipplane";
    using GroupOf::GroupOf;

    void SetClipPlane(bool enabled, bool dynamic, double size) override {
        record.Put("enabled", enabled);
        record.Put("dynamic", dynamic);
        record.Put("size", size);
    }
};

class GroupPlugin final : public GroupOf<tovkern::IGroupPlugin> {
public:
    static constexpr char k_Word[] = "groupplugin";
    GroupPlugin(const Origin& origin, const AString& name, int product, int type) : GroupOf(origin, name) {
        record.Put("plugin", product, type);
    }

    void SetData(const AString& data) override { record.Put("data", data); }
};

// Primitives.

template <class I>
class Primitive : public Object<I, tovkern::kPrimitive> {
public:
    Primitive(const Origin& origin, int layer) : Object<I, tovkern::kPrimitive>(origin), m_Layer(layer) {}

    bool IsOnLayer(int layerId) const final { return m_Layer == layerId; }
    // Nothing goes to the record here, unlike in Placed: AppendTitle reads the member when the
    // text is made. Putting it in the record as well would show the layer twice.
    void SetLayerNumber(int layer) final { m_Layer = layer; }
    void SetIsNegative(bool on) final { this->record.Put("negative", on); }
    // A void names its owners, not the other way round: a plane can have so many voids that a list of them would be
    // slow to lengthen.
    void AddVoid(tovkern::IPrimitive& primitive) final {
        // Crosses from the interface to the LayoutItem of the same object, and throws
        // std::bad_cast if there is none. For a plane p and a void v, p.AddVoid(v) changes v and
        // leaves p as it was.
        dynamic_cast<LayoutItem&>(primitive).ReferAlso(k_VoidOf, *this);
    }

private:
    void AppendTitle(std::string& text) const final {
        LayoutItem::AppendTitle(text);
        // A primitive that belongs to no layer, such as a bondwire or a plugin as created, shows
        // no layer at all.
        if (m_Layer != tovkern::kNoLayer) text.append(" layer=").append(Text(m_Layer));
    }

    int m_Layer;
};

template <class I>
class Outlined : public Primitive<I> {
public:
    // The outline takes its memory from the same resource as the object's other content.
    Outlined(const Origin& origin, int layer) : Primitive<I>(origin, layer), m_Outline(origin.memory) {}

    void SetPoints(const CFastPolygon& polygon) final { m_Outline.Set(polygon); }
    // The polygon still belongs to the outline, so the caller must not delete it.
    const CFastPolygon* GetOutline() const final { return m_Outline.Get(); }

private:
    void AppendBelow(std::string& text, int level) const final { AppendLines(text, m_Outline.GetLines(), level); }

    Outline m_Outline;
};

class Circle final : public Primitive<tovkern::ICircle> {
public:
    static constexpr char k_Word[] = "circle";
    using Primitive::Primitive;

    void SetGeometry(const Value& x, const Value& y, const Value& radius) override {
        record.Put("x", x);
        record.Put("y", y);
        record.Put("radius", radius);
    }
};

class Polygon final : public Outlined<tovkern::IPolygon> {
public:
    static constexpr char k_Word[] = "polygon";
    using Outlined::Outlined;
};

class Rectangle final : public Primitive<tovkern::IRectangle> {
public:
    static constexpr char k_Word[] = "rect";
    using Primitive::Primitive;

    void SetGeometry(int representation, const Value& p1, const Value& p2, const Value& p3, const Value& p4,
                     const Value& cornerRadius, const Value& rotation) override {
        record.Put("corner", cornerRadius);
        record.Put("points", p1, p2, p3, p4);
        record.Put("representation", representation);
        record.Put("rotation", rotation);
    }
    // Uses other keys than SetGeometry, so neither call replaces what the other has recorded.
    void SetCenterAndSize(const Value& x, const Value& y, const Value& width, const Value& height) override {
        record.Put("center", x, y);
        record.Put("size", width, height);
    }
};

class LayoutText final : public Primitive<tovkern::IText> {
public:
    static constexpr char k_Word[] = "text";
    using Primitive::Primitive;

    void SetText(const AString& text, const AString& font, int justification, int weight, const Value& height,
                 const VTransformation& placement, int flag) override;
};

template <class I>
class PathOf : public Outlined<I> {
public:
    using Outlined<I>::Outlined;

    void SetWidth(const Value& width) final { this->record.Put("width", width); }
    void SetMiterRatio(const Value& ratio) final { this->record.Put("miter", ratio); }
    void SetEndCaps(int endCap, int otherEndCap) final { this->record.Put("endcaps", endCap, otherEndCap); }
    // This key holds a style here, but the corner radius in a Rectangle.
    void SetCornerStyle(int style) final { this->record.Put("corner", style); }
};

class Path final : public PathOf<tovkern::IPath> {
public:
    static constexpr char k_Word[] = "path";
    using PathOf::PathOf;
};

class Bondwire final : public PathOf<tovkern::IBondwire> {
public:
    static constexpr char k_Word[] = "bondwire";
    // A bondwire has a layer at each end and none of its own, so IsOnLayer is false for real
    // layers unless SetLayerNumber is called. The layers of its ends are only attributes and do
    // not count there.
    Bondwire(const Origin& origin, int definitionKind) : PathOf(origin, tovkern::kNoLayer) {
        record.Put("defkind", definitionKind);
    }

    void SetDefinition(const AString& name, const AString& material) override {
        record.Put("def", name);
        record.Put("material", material);
    }
    void SetCrossSection(int type, const Value& height) override { record.Put("crosssection", type, height); }
    // The ends are independent of each other. A null component removes the reference for its end,
    // but the layer of that end is recorded all the same.
    void SetEnds(tovkern::IComponent* start, int startLayerId, tovkern::IComponent* end, int endLayerId) override {
        Refer("start", start);
        record.PutLayer("startlayer", startLayerId);
        Refer("end", end);
        record.PutLayer("endlayer", endLayerId);
    }
};

class PrimitivePlugin final : public Primitive<tovkern::IPrimitivePlugin> {
public:
    static constexpr char k_Word[] = "plugin";
    PrimitivePlugin(const Origin& origin, int product, int type) : Primitive(origin, tovkern::kNoLayer) {
        record.Put("plugin", product, type);
    }

    void SetData(const AString& data) override { record.Put("data", data); }
};

// Terminals. Each is its own port.

template <class I, tovkern::TerminalType type>
class Terminal : public Named<I, tovkern::kTerminal>,
                 public tovkern::IObjExtension,
                 public tovkern::ILayoutPort,
                 public tovkern::IPort {
public:
    using Named<I, tovkern::kTerminal>::Named;

    bool Rename(const AString& name, int extra) final { return Named<I, tovkern::kTerminal>::Rename(name, extra); }
    // The terminal is its own extension, layout port and port, so these pointers last as long as
    // it does and nobody has to free them. The cast is needed because the method is const but
    // returns a pointer that allows changes.
    tovkern::IObjExtension* GetExtension() const final { return const_cast<Terminal*>(this); }
    tovkern::ILayoutPort* GetLayoutPort() override { return this; }
    tovkern::IPort* GetPort() final { return this; }

    int GetType() const final { return type; }
    bool IsOnLayer(int layerId) const final { return m_LayerId == layerId; }
    int GetLayerId() const final { return m_LayerId; }
    bool SetLayerId(int layerId, int) final {
        using namespace tovkern;
        // The type is fixed for each class, so the answer is too: point, padstack instance and pin
        // group terminals take a layer. Edge, port instance and bundle terminals return false,
        // change nothing and stay at kNoLayer.
        if (type != kPointTerminal && type != kPadstackInstanceTerminal && type != kPinGroupTerminal) return false;
        m_LayerId = layerId;
        this->record.PutLayer("layer", layerId);
        return true;
    }
    // Null if no reference was set, and also once the reference has been deleted for good.
    tovkern::ILayoutPortBase* GetReference() const final { return GetIfPresent(m_Reference); }
    // The pointer is kept for GetReference, while Refer sees to the text. Both have to be set, or
    // the two would disagree.
    void SetReference(tovkern::ILayoutPortBase* terminal) final {
        m_Reference = terminal;
        this->Refer("reference", terminal);
    }
    void SetReferenceLayer(int layerId, const std::vector<AString>& context) final {
        this->record.PutLayer("referencelayer", layerId);
        this->record.Put("referencecontext", context);
    }
    int GetBoundaryType() const final { return m_BoundaryType; }
    void SetBoundaryType(int boundaryType, int) final {
        m_BoundaryType = boundaryType;
        this->record.Put("boundary", boundaryType);
    }
    // The flag has no effect. The same goes for the two getters below and for the number in the
    // three setters.
    bool GetImpedance(Value& out, bool) const final { return Get(m_Impedance, out); }
    bool GetAmplitude(Value& out, bool) const final { return Get(m_Amplitude, out); }
    bool GetPhase(Value& out, bool) const final { return Get(m_Phase, out); }
    bool SetImpedance(const Value& value, int) final { return Set(m_Impedance, "impedance", value); }
    bool SetAmplitude(const Value& value, int) final { return Set(m_Amplitude, "amplitude", value); }
    bool SetPhase(const Value& value, int) final { return Set(m_Phase, "phase", value); }
    void SetRLC(const AString& text) final { this->record.Put("rlc", text); }
    void SetUseHierReference(bool on) final { this->record.Put("hierreference", on); }
    void SetIsReference(bool on) final { this->record.Put("isreference", on); }
    void SetIsAuto(bool on) final { this->record.Put("auto", on); }
    void SetIsCircuit(bool on) final { this->record.Put("circuit", on); }
    // Each pair of product and option name has its own attribute: product 2 with the option tol
    // gives the key solver:2/"tol".
    void SetSolverOption(int product, const AString& name, const AString& value) final {
        this->record.Put("solver:" + Text(product) + '/' + Text(name), value);
    }
    // The slash keeps the numbers apart. Flags 1, 12 and 11, 2 give flag:1/12 and flag:11/2;
    // without it both would end in 112.
    void SetTermFlag(int a, int b, bool on) final { this->record.Put("flag:" + Text(a) + '/' + Text(b), on); }

private:
    // For a value that was not set, the result is false and out keeps what it held before.
    static bool Get(const std::optional<Value>& value, Value& out) {
        if (value) out = *value;
        return value.has_value();
    }
    // Stores the value twice: as a Value for the getter and as an attribute for the text.
    bool Set(std::optional<Value>& target, const char* key, const Value& value) {
        target = value;
        this->record.Put(key, value);
        return true;
    }

    int m_LayerId = tovkern::kNoLayer;
    int m_BoundaryType = 0;
    tovkern::ILayoutPortBase* m_Reference = nullptr;
    // Empty means that no value was set, which differs from a value of zero.
    std::optional<Value> m_Impedance, m_Amplitude, m_Phase;
};

class EdgeTerminal final : public Terminal<tovkern::IEdgeTerminal, tovkern::kEdgeTerminal> {
public:
    static constexpr char k_Word[] = "edgeterm";
    using Terminal::Terminal;

    // Replaces the earlier list. The edges belong to the layout, which writes nothing for them
    // itself; they appear below this terminal.
    void SetEdges(const std::vector<tovkern::IEdge*>& edges) override { m_Edges = edges; }

private:
    void AppendBelow(std::string& text, int level) const override;

    std::vector<tovkern::IEdge*> m_Edges;
};

class PointTerminal final : public Terminal<tovkern::IPointTerminal, tovkern::kPointTerminal> {
public:
    static constexpr char k_Word[] = "pointterm";
    using Terminal::Terminal;

    void SetTransform(const VTransformation& placement) override { record.Put("at", placement); }
};

class Type2Terminal final : public Terminal<tovkern::IType2Terminal, tovkern::kPortInstanceTerminal> {
public:
    static constexpr char k_Word[] = "portterm";
    using Terminal::Terminal;

    // The object that the terminal stands for goes under the same key in port instance, padstack
    // instance and pin group terminals. Null removes it.
    void SetPortInstance(tovkern::IPortInstance* instance) override { Refer("object", instance); }
};

class PadstackInstanceTerminal final
    : public Terminal<tovkern::IPadstackInstanceTerminal, tovkern::kPadstackInstanceTerminal> {
public:
    static constexpr char k_Word[] = "viaterm";
    using Terminal::Terminal;

    tovkern::IPadstackInstance* GetPadstackInstance() const override { return GetIfPresent(m_Instance); }
    void SetPadstackInstance(tovkern::IPadstackInstance* instance) override {
        // Kept beside the reference because GetPadstackInstance has to return it. The port
        // instance and pin group terminals have no such getter and do without a pointer.
        m_Instance = instance;
        Refer("object", instance);
    }

private:
    tovkern::IPadstackInstance* m_Instance = nullptr;
};

class BundleTerminal final : public Terminal<tovkern::IBundleTerminal, tovkern::kBundleTerminal> {
public:
    static constexpr char k_Word[] = "bundleterm";
    using Terminal::Terminal;

    // Leaves out members that were deleted for good. Null members stay in the list.
    std::vector<tovkern::ILayoutPortBase*> GetMembers() const override { return GetPresent(m_Members); }
    void SetMembers(const std::vector<tovkern::ILayoutPortBase*>& members) override { m_Members = members; }

private:
    Record GetAttributes() const override;

    std::vector<tovkern::ILayoutPortBase*> m_Members;
};

class Type5Terminal final : public Terminal<tovkern::IType5Terminal, tovkern::kPinGroupTerminal> {
public:
    static constexpr char k_Word[] = "groupterm";
    using Terminal::Terminal;

    void SetPinGroup(tovkern::IPinGroup* group) override { Refer("object", group); }
};

// Edges, which are written below their terminal.

template <class I>
class Edge : public I, public Item {
public:
    static constexpr char k_Word[] = "edge";
    // Names no memory resource, so the record uses the ordinary heap. The layout owns edges
    // through plain unique_ptrs, outside its pool.
    explicit Edge(int id) : Item(k_Word, id) {}

protected:
    // Null until a subclass sets it. An edge is no LayoutItem, so it holds this pointer itself
    // instead of a reference in the layout.
    const tovkern::IConnObj* m_Object = nullptr;

private:
    // Checked only when the text is made, so an object that was deleted for good after the edge
    // was set counts as null here.
    void AppendTitle(std::string& text) const final { text.append(1, ' ').append(Text(GetIfPresent(m_Object))); }
};

class PadstackEdge final : public Edge<tovkern::IPadstackEdge> {
public:
    using Edge::Edge;
    void Set(tovkern::IPadstackInstance* instance, int layerId, const geom::Arc& arc) override;
};

class PrimitiveEdge final : public Edge<tovkern::IPrimitiveEdge> {
public:
    using Edge::Edge;
    void Set(tovkern::IPrimitive* primitive, double x, double y) override;
};

}  // namespace refhost
