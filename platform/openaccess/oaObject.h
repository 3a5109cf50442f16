#pragma once

#include <cstddef>
#include <iterator>
#include <memory_resource>
#include <span>
#include <vector>

#include "openaccess/oaBase.h"

// What a database holds. Objects are owned by their database: a pointer to one is valid until the database is closed.
// Only application objects can be destroyed earlier.

namespace OpenAccess_4 {

class oaAppDef;
class oaAppObjectDef;
class oaBlock;
class oaDatabase;
class oaDesign;
class oaTech;
struct oaInstTerm;
struct Internals;  // makes objects and lists which of their members are stored

enum class oaKind : std::uint8_t {  // files store these numbers
    design,
    net,
    shape,
    via,
    inst,
    instTerm,
    term,
    group,
    appObject,
    tech,
    layer,
    viaDef
};
inline constexpr std::size_t k_KindCount = 12;

// The numbers below 1000 are fixed, since programs may test for them. The others may change.
enum class oaType : std::uint16_t {
    dot = 13,
    ellipse = 14,
    path = 16,
    polygon = 18,
    rect = 19,
    text = 20,
    instTerm = 64,
    stdViaDef = 188,
    intDef = 237,
    stringDef = 239,
    doubleDef = 245,
    line = 1000,
    scalarInst,
    arrayInst,
    other,
    booleanDef,
    timeDef,
    interDef,
    voidDef
};

// An ordinary property. Its value is always a text.
class oaProp {
public:
    oaProp() = default;
    oaProp(oaString name, oaString value) : m_Name(std::move(name)), m_Value(std::move(value)) {}

    const oaString& getName() const { return m_Name; }
    const oaString& getValue() const { return m_Value; }

private:
    friend struct Internals;
    oaString m_Name, m_Value;
};

// There are millions of objects, so they have nothing virtual: kind and type tell their class.
class oaObject {
public:
    oaObject(const oaObject&) = delete;
    oaObject& operator=(const oaObject&) = delete;

    oaKind getKind() const { return m_Kind; }
    oaType getType() const { return m_Type; }

    // The design that holds the object, or the design itself; null for technology objects.
    oaDesign* getDatabase() const;

    // The definitions with a value on this object, in the order in which the database first got a value for each.
    std::vector<const oaAppDef*> getAppDefs() const;

    // Valid until the next addProp in this database.
    const std::vector<oaProp>& getProps() const;
    void addProp(oaString name, oaString value);

protected:
    friend struct Internals;
    oaObject() = default;
    ~oaObject() = default;

    oaDatabase* m_Database = nullptr;
    std::uint32_t m_Index = 0;  // among the objects of its kind in the database
    oaKind m_Kind{};
    oaType m_Type = oaType::other;
};

using ObjectTable = std::pmr::vector<oaObject*>;  // of one kind, in order of creation

// The object as a T, or null when it is of another class. The object may be null.
template <class T>
const T* as(const oaObject* object) {
    if (!object || object->getKind() != T::kKind) return nullptr;
    if constexpr (requires { T::kType; }) {
        if (object->getType() != T::kType) return nullptr;
    }
    return static_cast<const T*>(object);
}
template <class T>
T* as(oaObject* object) {
    return const_cast<T*>(as<T>(static_cast<const oaObject*>(object)));
}

// A range of T* in the order of creation. Objects made during a walk are not visited by it.
template <class T>
class oaBaseCollection {
public:
    class iterator {
    public:
        using iterator_concept = std::forward_iterator_tag;
        using iterator_category = std::input_iterator_tag;
        using value_type = T*;
        using difference_type = std::ptrdiff_t;
        using pointer = void;
        using reference = T*;

        iterator() = default;
        iterator(const ObjectTable* table, std::size_t place) : m_Table(table), m_Place(place) {}

        T* operator*() const { return static_cast<T*>((*m_Table)[m_Place]); }
        iterator& operator++() { return ++m_Place, *this; }
        iterator operator++(int) { return {m_Table, m_Place++}; }
        friend bool operator==(const iterator&, const iterator&) = default;

    private:
        const ObjectTable* m_Table = nullptr;
        std::size_t m_Place = 0;
    };

    explicit oaBaseCollection(const ObjectTable& table) : m_Table(&table), m_Count(table.size()) {}

    std::size_t getCount() const { return m_Count; }
    iterator begin() const { return {m_Table, 0}; }
    iterator end() const { return {m_Table, m_Count}; }

private:
    const ObjectTable* m_Table;
    std::size_t m_Count;
};

struct oaNet : oaObject {
    static constexpr oaKind kKind = oaKind::net;
    static oaNet* create(oaBlock*, oaName);

    const oaName& getName() const { return m_Name; }

private:
    friend struct Internals;
    oaNet() = default;

    oaName m_Name;
};

struct oaShape : oaObject {
    static constexpr oaKind kKind = oaKind::shape;

    std::int32_t getLayerNum() const { return m_Layer; }
    oaNet* getNet() const { return m_Net; }  // null: on no net

protected:
    friend struct Internals;
    oaShape() = default;
    void Place(std::int32_t layer, oaNet* net) { m_Layer = layer, m_Net = net; }

private:
    std::int32_t m_Layer = 0;
    oaNet* m_Net = nullptr;
};

struct oaDot : oaShape {
    static constexpr oaType kType = oaType::dot;
    static oaDot* create(oaBlock*, std::int32_t layer, oaNet* = nullptr);

private:
    friend struct Internals;
    oaDot() = default;
};

// What a rectangle and an ellipse share.
struct BoxShape : oaShape {
    const oaBox& getBBox() const { return m_Box; }

protected:
    friend struct Internals;
    BoxShape() = default;

    oaBox m_Box;
};

struct oaRect : BoxShape {
    static constexpr oaType kType = oaType::rect;
    static oaRect* create(oaBlock*, std::int32_t layer, const oaBox&, oaNet* = nullptr);

private:
    friend struct Internals;
    oaRect() = default;
};

struct oaEllipse : BoxShape {
    static constexpr oaType kType = oaType::ellipse;
    static oaEllipse* create(oaBlock*, std::int32_t layer, const oaBox&, oaNet* = nullptr);

private:
    friend struct Internals;
    oaEllipse() = default;
};

// What a polygon, a line and a path share.
struct PointShape : oaShape {
    std::span<const oaPoint> getPoints() const { return m_Points; }

protected:
    friend struct Internals;
    PointShape() = default;

    std::span<const oaPoint> m_Points;  // in the memory of the database
};

struct oaPolygon : PointShape {
    static constexpr oaType kType = oaType::polygon;
    static oaPolygon* create(oaBlock*, std::int32_t layer, const oaPointArray&, oaNet* = nullptr);

private:
    friend struct Internals;
    oaPolygon() = default;
};

struct oaLine : PointShape {
    static constexpr oaType kType = oaType::line;
    static oaLine* create(oaBlock*, std::int32_t layer, const oaPointArray&, oaNet* = nullptr);

private:
    friend struct Internals;
    oaLine() = default;
};

struct oaPath : PointShape {
    static constexpr oaType kType = oaType::path;
    static oaPath* create(oaBlock*, std::int32_t layer, const oaPointArray&, std::uint32_t width, int style = 0,
                          std::uint32_t beginExt = 0, std::uint32_t endExt = 0, oaNet* = nullptr);

    std::uint32_t getWidth() const { return m_Width; }
    int getStyle() const { return m_Style; }  // 0 to 255; 3 is variable extension
    std::uint32_t getBeginExt() const { return m_BeginExt; }
    std::uint32_t getEndExt() const { return m_EndExt; }

private:
    friend struct Internals;
    oaPath() = default;

    std::uint32_t m_Width = 0, m_BeginExt = 0, m_EndExt = 0;
    std::uint8_t m_Style = 0;
};

struct oaText : oaShape {
    static constexpr oaType kType = oaType::text;
    static oaText* create(oaBlock*, std::int32_t layer, oaString text, std::uint32_t height, const oaTransform&);

    const oaString& getText() const { return m_Text; }
    std::uint32_t getHeight() const { return m_Height; }
    oaPoint getOrigin() const { return m_Transform.offset; }
    oaOrient getOrient() const { return m_Transform.orient; }

private:
    friend struct Internals;
    oaText() = default;

    oaString m_Text;
    std::uint32_t m_Height = 0;
    oaTransform m_Transform;
};

struct oaVia : oaObject {
    static constexpr oaKind kKind = oaKind::via;
    static oaVia* create(oaBlock*, oaNet* = nullptr);

    oaNet* getNet() const { return m_Net; }

private:
    friend struct Internals;
    oaVia() = default;

    oaNet* m_Net = nullptr;
};

// The names of a cell view. All instances of the view in one database share them.
struct MasterName {
    oaScalarName lib, cell, view;
    friend auto operator<=>(const MasterName&, const MasterName&) = default;
};

// An instance of a cell view, which is its master and need not exist. The name of the master's library is the stored
// one, such as "footprint1", and not the one under which it is open, such as "0_footprint1".
struct oaInst : oaObject {
    static constexpr oaKind kKind = oaKind::inst;

    // The oldest instance with exactly this name, or null.
    static oaInst* find(oaBlock*, const oaName&);

    const oaName& getName() const { return m_Name; }
    const oaScalarName& getLibName() const { return m_Master->lib; }
    const oaScalarName& getCellName() const { return m_Master->cell; }
    const oaScalarName& getViewName() const { return m_Master->view; }
    void setMaster(oaScalarName lib, oaScalarName cell, oaScalarName view);
    const oaTransform& getTransform() const { return m_Transform; }
    const std::vector<oaInstTerm*>& getInstTerms() const { return m_InstTerms; }

protected:
    friend struct Internals;
    friend struct oaInstTerm;
    oaInst() = default;
    template <class T>
    static T* Make(oaBlock*, const MasterName&, oaName, const oaTransform&, bool stored);

private:
    bool m_Stored = true;
    oaTransform m_Transform;
    oaName m_Name;
    const MasterName* m_Master = nullptr;
    std::vector<oaInstTerm*> m_InstTerms;
};

struct oaScalarInst : oaInst {
    static constexpr oaType kType = oaType::scalarInst;

    // `save` leaves out an instance that is not `stored`, with its terminals and properties.
    static oaScalarInst* create(oaBlock*, oaScalarName lib, oaScalarName cell, oaScalarName view, oaName,
                                const oaTransform&, bool stored = true);

private:
    friend struct Internals;
    oaScalarInst() = default;
};

struct oaArrayInst : oaInst {
    static constexpr oaType kType = oaType::arrayInst;
    static oaArrayInst* create(oaBlock*, oaScalarName lib, oaScalarName cell, oaScalarName view, oaName,
                               const oaTransform&, std::uint32_t rows, std::uint32_t columns, oaPoint pitch);

    std::uint32_t getRows() const { return m_Rows; }
    std::uint32_t getColumns() const { return m_Columns; }

    using oaInst::getTransform;
    // The transform of one element. Throws when the array has no such element, or when its position doesn't fit into 32
    // bits.
    oaTransform getTransform(std::uint32_t row, std::uint32_t column) const;

private:
    friend struct Internals;
    oaArrayInst() = default;

    std::uint32_t m_Rows = 0, m_Columns = 0;
    oaPoint m_Pitch;  // from column to column, from row to row
};

struct oaInstTerm : oaObject {
    static constexpr oaKind kKind = oaKind::instTerm;
    static oaInstTerm* create(oaInst*, oaNet* = nullptr);

    oaNet* getNet() const { return m_Net; }

private:
    friend struct Internals;
    oaInstTerm() = default;

    oaInst* m_Inst = nullptr;
    oaNet* m_Net = nullptr;
};

class oaPin {
public:
    const std::vector<oaShape*>& getFigs() const { return m_Figs; }

private:
    friend struct Internals;
    friend struct oaTerm;
    std::vector<oaShape*> m_Figs;
};

struct oaTerm : oaObject {
    static constexpr oaKind kKind = oaKind::term;
    static oaTerm* create(oaBlock*, oaNet* = nullptr);

    oaNet* getNet() const { return m_Net; }
    const std::vector<oaPin>& getPins() const { return m_Pins; }
    void addPin(std::vector<oaShape*> figs);

private:
    friend struct Internals;
    oaTerm() = default;

    oaNet* m_Net = nullptr;
    std::vector<oaPin> m_Pins;
};

// A named list of objects; it belongs to the design, not to its block.
struct oaGroup : oaObject {
    static constexpr oaKind kKind = oaKind::group;
    static oaGroup* create(oaDesign*, oaName);

    const oaName& getName() const { return m_Name; }
    void setName(oaName);
    const std::vector<oaObject*>& getMembers() const { return m_Members; }
    void addMember(oaObject*);  // any object of the design but an application object

private:
    friend struct Internals;
    oaGroup() = default;

    oaName m_Name;
    std::vector<oaObject*> m_Members;
};

// An object that has nothing but its type and its properties.
struct oaAppObject : oaObject {
    static constexpr oaKind kKind = oaKind::appObject;
    static oaAppObject* create(const oaAppObjectDef*, oaDesign*);

    void destroy();  // pointers to the object are invalid from then on, and references to it read null

private:
    friend struct Internals;
    oaAppObject() = default;

    std::uint32_t m_DefNumber = 0;
    std::uint32_t m_Generation = 0;  // tells the object from earlier ones with the same index
};

struct oaLayer : oaObject {
    static constexpr oaKind kKind = oaKind::layer;
    static oaLayer* create(oaTech*, std::int32_t number, oaName);

    std::int32_t getNumber() const { return m_Number; }
    const oaName& getName() const { return m_Name; }

private:
    friend struct Internals;
    oaLayer() = default;

    std::int32_t m_Number = 0;
    oaName m_Name;
};

// The type of a definition that is not custom is stdViaDef.
struct oaViaDef : oaObject {
    static constexpr oaKind kKind = oaKind::viaDef;
    static oaViaDef* create(oaTech*, oaName, std::int32_t layer1, std::int32_t layer2, bool custom = true);
    static oaViaDef* find(oaTech*, const oaName&);  // null: none

    const oaName& getName() const { return m_Name; }
    std::int32_t getLayer1Num() const { return m_Layer1; }
    std::int32_t getLayer2Num() const { return m_Layer2; }

private:
    friend struct Internals;
    oaViaDef() = default;

    oaName m_Name;
    std::int32_t m_Layer1 = 0, m_Layer2 = 0;
};

}  // namespace OpenAccess_4
