/*
 * Makes, finds and changes the objects in a database: nets, shapes, vias, instances, terminals,
 * groups, application objects, layers and via definitions. The create methods check their
 * arguments, let Internals::Add put an object into the database's ObjectStore, and then fill in
 * its fields. The store has a table for each kind, and an object is known by its kind and its
 * index there. Instances, groups and via definitions are also entered in a name index, which must
 * change along with their names. Properties stand in the store too, under the object's kind and
 * index. Of these kinds, application objects are the one that can be destroyed here, so indices
 * and references need special care there.
 */
#include "openaccess/oaObject.h"

#include <limits>

#include "Internals.h"

namespace OpenAccess_4 {

namespace {

void Require(bool condition, const char* what) {
    if (!condition) throw oaException(oaError::wrongObject, what);
}

// A null object is accepted, since nets are optional.
void RequireSame(const oaDatabase* database, const oaObject* object) {
    Require(!object || Internals::DatabaseOf(object) == database, "The object belongs to another database.");
}

oaDatabase* GetDatabase(const oaBlock* block) {
    Require(block, "No block to make an object in.");
    return Internals::DatabaseOf(block);
}

// Checks the block and the net before adding, so a refused call leaves no unfinished object in the
// database.
template <class T>
T* Add(oaBlock* block, const oaNet* net = nullptr) {
    oaDatabase* database = GetDatabase(block);
    RequireSame(database, net);
    return Internals::Add<T>(database);
}

// Names need not be unique. Among objects of the same name this picks the one with the lowest
// index, or returns null if there is none.
template <class T>
T* FindFirst(const ObjectStore& store, NameIndex& names, const oaName& name) {
    const ObjectTable& table = store.tables[std::size_t(T::kKind)];
    const std::set<std::uint32_t>& found = names.Find<T>(table, name);
    return found.empty() ? nullptr : static_cast<T*>(table[*found.begin()]);
}

}  // namespace

Reference Internals::ReferTo(const oaObject* object) {
    if (!object) return {};
    // Kind and index share one number: kind 2 and index 5 give 2 * k_MaxObjects + 5, which is
    // unique as long as indices stay below k_MaxObjects. An application object's index can be used
    // again after destroy, so its generation is needed to tell the old object from the new one.
    // Other kinds have 0 there.
    const auto* appObject = as<oaAppObject>(object);
    return {static_cast<std::uint32_t>(object->m_Kind) * k_MaxObjects + object->m_Index,
            appObject ? appObject->m_Generation : 0};
}

// Returns null for an object of a technology database, since that is no oaDesign.
oaDesign* oaObject::getDatabase() const { return as<oaDesign>(static_cast<oaObject*>(m_Database)); }

const std::vector<oaProp>& oaObject::getProps() const {
    // Most callers need not care whether an object has properties: without any, they get this
    // shared empty list.
    static const std::vector<oaProp> none;
    const auto* props = Internals::StoreOf(this).props[std::size_t(m_Kind)].Find(m_Index);
    return props ? *props : none;
}

// Appends without looking for the name, so the same name can occur more than once.
void oaObject::addProp(oaString name, oaString value) {
    Internals::StoreOf(this).props[std::size_t(m_Kind)].Make(m_Index).emplace_back(std::move(name), std::move(value));
}

// Unlike an instance, a net isn't entered in a name index, and a name that another net has is
// accepted.
oaNet* oaNet::create(oaBlock* block, oaName name) {
    auto* net = Add<oaNet>(block);
    net->m_Name = std::move(name);
    return net;
}

oaDot* oaDot::create(oaBlock* block, std::int32_t layer, oaNet* net) {
    auto* dot = Add<oaDot>(block, net);
    dot->Place(layer, net);
    return dot;
}

oaRect* oaRect::create(oaBlock* block, std::int32_t layer, const oaBox& box, oaNet* net) {
    auto* rect = Add<oaRect>(block, net);
    rect->Place(layer, net);
    rect->m_Box = box;
    return rect;
}

oaEllipse* oaEllipse::create(oaBlock* block, std::int32_t layer, const oaBox& box, oaNet* net) {
    auto* ellipse = Add<oaEllipse>(block, net);
    ellipse->Place(layer, net);
    ellipse->m_Box = box;
    return ellipse;
}

oaPolygon* oaPolygon::create(oaBlock* block, std::int32_t layer, const oaPointArray& points, oaNet* net) {
    auto* polygon = Add<oaPolygon>(block, net);
    polygon->Place(layer, net);
    polygon->m_Points = Internals::StoreOf(polygon).Keep(points);
    return polygon;
}

oaLine* oaLine::create(oaBlock* block, std::int32_t layer, const oaPointArray& points, oaNet* net) {
    auto* line = Add<oaLine>(block, net);
    line->Place(layer, net);
    line->m_Points = Internals::StoreOf(line).Keep(points);
    return line;
}

oaPath* oaPath::create(oaBlock* block, std::int32_t layer, const oaPointArray& points, std::uint32_t width, int style,
                       std::uint32_t beginExt, std::uint32_t endExt, oaNet* net) {
    // The style is stored in eight bits, so 256 would turn into 0. The check precedes Add, so that
    // a refused path leaves no object behind.
    if (style < 0 || style > 255) throw oaException(oaError::badArgument, "The path style is out of range.");
    auto* path = Add<oaPath>(block, net);
    path->Place(layer, net);
    path->m_Points = Internals::StoreOf(path).Keep(points);
    path->m_Width = width;
    path->m_Style = static_cast<std::uint8_t>(style);
    path->m_BeginExt = beginExt;
    path->m_EndExt = endExt;
    return path;
}

oaText* oaText::create(oaBlock* block, std::int32_t layer, oaString string, std::uint32_t height,
                       const oaTransform& transform) {
    auto* text = Add<oaText>(block);
    text->Place(layer, nullptr);
    text->m_Text = std::move(string);
    text->m_Height = height;
    text->m_Transform = transform;
    return text;
}

// A via takes no layer here, so its net is set directly and not through Place.
oaVia* oaVia::create(oaBlock* block, oaNet* net) {
    auto* via = Add<oaVia>(block, net);
    via->m_Net = net;
    return via;
}

oaInst* oaInst::find(oaBlock* block, const oaName& name) {
    Require(block, "No block to find an instance in.");
    ObjectStore& store = Internals::StoreOf(Internals::DatabaseOf(block));
    return FindFirst<oaInst>(store, store.insts, name);
}

// The instance points to a name that the store keeps. Its own name and its entry in the name index
// aren't affected.
void oaInst::setMaster(oaScalarName lib, oaScalarName cell, oaScalarName view) {
    m_Master = Internals::StoreOf(this).Keep(MasterName{std::move(lib), std::move(cell), std::move(view)});
}

// The common part of creating scalar and array instances. GetDatabase refuses a null block before
// the store is touched.
template <class T>
T* oaInst::Make(oaBlock* block, const MasterName& master, oaName name, const oaTransform& transform, bool stored) {
    ObjectStore& store = Internals::StoreOf(GetDatabase(block));
    // This comes first, so that no instance is ever without a master, even when memory runs out.
    const MasterName* kept = store.Keep(master);
    T* inst = Add<T>(block);
    inst->m_Master = kept;
    inst->m_Name = std::move(name);
    inst->m_Transform = transform;
    inst->m_Stored = stored;
    // The index needs the final name and the object's index, so this has to follow both.
    store.insts.Add(inst->m_Name, inst->m_Index);
    return inst;
}

oaScalarInst* oaScalarInst::create(oaBlock* block, oaScalarName lib, oaScalarName cell, oaScalarName view, oaName name,
                                   const oaTransform& transform, bool stored) {
    return Make<oaScalarInst>(block, {std::move(lib), std::move(cell), std::move(view)}, std::move(name), transform,
                              stored);
}

oaArrayInst* oaArrayInst::create(oaBlock* block, oaScalarName lib, oaScalarName cell, oaScalarName view, oaName name,
                                 const oaTransform& transform, std::uint32_t rows, std::uint32_t columns,
                                 oaPoint pitch) {
    auto* array = Make<oaArrayInst>(block, {std::move(lib), std::move(cell), std::move(view)}, std::move(name),
                                    transform, /*stored=*/true);
    array->m_Rows = rows;
    array->m_Columns = columns;
    array->m_Pitch = pitch;
    return array;
}

// Columns run along x and rows along y, whatever the orientation, which each element shares with
// the array. With an offset of (100, 0) and a pitch of (50, 20), row 2 and column 3 give (250,
// 40). Rows and columns count from 0, so an array with zero of either has no elements.
oaTransform oaArrayInst::getTransform(std::uint32_t row, std::uint32_t column) const {
    if (row >= m_Rows || column >= m_Columns) throw oaException(oaError::badArgument, "The array has no such element.");
    const auto place = [](std::int32_t offset, std::uint32_t steps, std::int32_t pitch) {
        // In 64 bits this can't overflow, even with the largest step count and pitch. The
        // comparison below then finds results that don't fit into 32 bits.
        const std::int64_t at = offset + std::int64_t(steps) * pitch;
        if (at != static_cast<std::int32_t>(at)) {
            throw oaException(oaError::badArgument, "The array element lies outside the range of coordinates.");
        }
        return static_cast<std::int32_t>(at);
    };
    const oaTransform& first = getTransform();
    return {{place(first.offset.x, column, m_Pitch.x), place(first.offset.y, row, m_Pitch.y)}, first.orient};
}

oaInstTerm* oaInstTerm::create(oaInst* inst, oaNet* net) {
    Require(inst, "No instance to make a terminal for.");
    oaDatabase* database = Internals::DatabaseOf(inst);
    RequireSame(database, net);
    auto* term = Internals::Add<oaInstTerm>(database);
    term->m_Inst = inst;
    term->m_Net = net;
    // The terminal is listed twice: in its database's table, and here so that the instance can
    // reach it.
    inst->m_InstTerms.push_back(term);
    return term;
}

oaTerm* oaTerm::create(oaBlock* block, oaNet* net) {
    auto* term = Add<oaTerm>(block, net);
    term->m_Net = net;
    return term;
}

// Checks each shape before the pin is added, so an exception leaves the terminal unchanged. An
// empty list makes a pin without shapes. The pin merely points to its shapes, which stay in the
// database.
void oaTerm::addPin(std::vector<oaShape*> figs) {
    for (const oaShape* fig : figs) {
        Require(fig, "No shape for the pin.");
        RequireSame(m_Database, fig);
    }
    m_Pins.emplace_back().m_Figs = std::move(figs);
}

oaGroup* oaGroup::create(oaDesign* design, oaName name) {
    Require(design, "No design to make a group in.");
    auto* group = Internals::Add<oaGroup>(design);
    group->m_Name = std::move(name);
    Internals::StoreOf(group).groups.Add(group->m_Name, group->m_Index);
    return group;
}

void oaGroup::setName(oaName name) {
    NameIndex& names = Internals::StoreOf(this).groups;
    // The old entry is found by the old name, so it must go before m_Name changes.
    names.Remove(m_Name, m_Index);
    m_Name = std::move(name);
    names.Add(m_Name, m_Index);
}

void oaGroup::addMember(oaObject* member) {
    Require(member, "No object for the group.");
    // An application object can be destroyed, and the group would then be left with a dangling
    // pointer.
    Require(!as<oaAppObject>(member), "An application object can't be a member of a group.");
    RequireSame(m_Database, member);
    // There is no test for duplicates, so an object added twice is listed twice.
    m_Members.push_back(member);
}

oaAppObject* oaAppObject::create(const oaAppObjectDef* def, oaDesign* design) {
    Require(def && design, "No type or design for the application object.");
    auto* object = Internals::Add<oaAppObject>(design);
    Internals::SetType(*object, *def);
    return object;
}

// Removes all that the store holds under this index before giving back the memory. A later object
// with the same index would otherwise inherit the old values.
void oaAppObject::destroy() {
    ObjectStore& store = Internals::StoreOf(this);
    for (const std::uint32_t place : store.GetCandidates(kKind, m_Index)) {
        // The columns hold values of different types, so the removal goes through visit.
        std::visit([&](auto& column) { column.Erase(m_Index); }, store.properties[place].values);
    }
    store.props[std::size_t(kKind)].Erase(m_Index);

    ObjectTable& table = store.tables[std::size_t(kKind)];
    // The slot is emptied but not removed, because the objects behind it must keep their indices.
    table[m_Index] = nullptr;
    store.pool.deallocate(this, sizeof(oaAppObject), alignof(oaAppObject));  // from here on this object is gone

    // Free indices at the end are used again, as long as a new generation can tell the objects apart.
    if (table.back() || store.generation == std::numeric_limits<std::uint32_t>::max()) return;
    // Say the table holds A, null, B. Destroying B empties slot 2, and the loop drops slots 2 and
    // 1, so both indices can be given out again under the new generation. Destroying A instead
    // leaves B at the end, and the function has returned before this point.
    ++store.generation;
    while (!table.empty() && !table.back()) table.pop_back();
}

oaLayer* oaLayer::create(oaTech* tech, std::int32_t number, oaName name) {
    Require(tech, "No technology database to make a layer in.");
    auto* layer = Internals::Add<oaLayer>(tech);
    layer->m_Number = number;
    layer->m_Name = std::move(name);
    return layer;
}

oaViaDef* oaViaDef::create(oaTech* tech, oaName name, std::int32_t layer1, std::int32_t layer2, bool custom) {
    Require(tech, "No technology database to make a via definition in.");
    auto* viaDef = Internals::Add<oaViaDef>(tech);
    // The type records whether the definition is custom, and takes the place of a separate flag.
    viaDef->m_Type = custom ? oaType::other : oaType::stdViaDef;
    viaDef->m_Name = std::move(name);
    viaDef->m_Layer1 = layer1;
    viaDef->m_Layer2 = layer2;
    // Enters the name so that find can see the definition. Equal names are accepted, and find then
    // returns the one with the lowest index.
    Internals::StoreOf(viaDef).viaDefs.Add(viaDef->m_Name, viaDef->m_Index);
    return viaDef;
}

oaViaDef* oaViaDef::find(oaTech* tech, const oaName& name) {
    Require(tech, "No technology database to find a via definition in.");
    ObjectStore& store = Internals::StoreOf(tech);
    return FindFirst<oaViaDef>(store, store.viaDefs, name);
}

}  // namespace OpenAccess_4
