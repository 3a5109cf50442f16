#include "DatabaseFile.h"

#include <bit>
#include <cstring>
#include <type_traits>

#include "Disk.h"
#include "Internals.h"

namespace OpenAccess_4 {

namespace {

static_assert(std::endian::native == std::endian::little, "Numbers are stored as they stand in memory.");

constexpr std::uint32_t k_Version = 1;
constexpr std::size_t k_WindowSize = 1 << 20;  // a multiple of 8, see Checksum

struct Header {
    char mark[8];
    std::uint32_t version = k_Version;
    std::uint32_t reserved = 0;
    std::uint64_t checksum = 0;
};
static_assert(sizeof(Header) == 24);

template <class Database>
constexpr const char* k_Mark = std::same_as<Database, oaDesign> ? "oaDESIGN" : "oaTECHDB";

// The checksum of the bytes after the header. The bytes are added in pieces. The length of each piece but the last must
// be a multiple of 8.
class Checksum {
public:
    explicit Checksum(std::uint64_t length) : m_Sum(length) {}

    void Add(const char* bytes, std::size_t size) {
        for (; size >= 8; bytes += 8, size -= 8) AddWord(bytes, 8);
        if (size) AddWord(bytes, size);
    }
    std::uint64_t Get() const { return m_Sum; }

private:
    void AddWord(const char* bytes, std::size_t size) {
        std::uint64_t word = 0;
        std::memcpy(&word, bytes, size);
        m_Sum = std::rotl((m_Sum ^ word) * 0x9E3779B97F4A7C15u, 29);
    }
    std::uint64_t m_Sum;
};

// Types whose values are the same bytes in files and in memory.
template <class T>
concept Plain = std::same_as<T, std::uint8_t> || std::same_as<T, std::int32_t> || std::same_as<T, std::uint32_t> ||
    std::same_as<T, std::int64_t> || std::same_as<T, std::uint64_t> || std::same_as<T, double> ||
    std::same_as<T, oaPoint> || std::same_as<T, oaBox>;

}  // namespace

// What is stored of each object, in order. One function serves the reader and the writer.
struct Internals::Format {
    static void Exchange(auto& a, oaNet& o) { a(o.m_Name); }
    static void Exchange(auto& a, oaShape& o) { a(o.m_Layer, o.m_Net); }
    static void Exchange(auto& a, BoxShape& o) { Exchange(a, static_cast<oaShape&>(o)), a(o.m_Box); }
    static void Exchange(auto& a, PointShape& o) { Exchange(a, static_cast<oaShape&>(o)), a(o.m_Points); }
    static void Exchange(auto& a, oaPath& o) {
        Exchange(a, static_cast<PointShape&>(o));
        a(o.m_Width, o.m_Style, o.m_BeginExt, o.m_EndExt);
    }
    static void Exchange(auto& a, oaText& o) {
        Exchange(a, static_cast<oaShape&>(o));
        a(o.m_Text, o.m_Height, o.m_Transform);
    }
    static void Exchange(auto& a, oaVia& o) { a(o.m_Net); }
    static void Exchange(auto& a, oaInst& o) { a(o.m_Name, o.m_Master, o.m_Transform); }
    static void Exchange(auto& a, oaArrayInst& o) {
        Exchange(a, static_cast<oaInst&>(o));
        a(o.m_Rows, o.m_Columns, o.m_Pitch);
    }
    template <class A>
    static void Exchange(A& a, oaInstTerm& o) {
        a.Required(o.m_Inst);
        a(o.m_Net);
        if constexpr (A::k_Reads) o.m_Inst->m_InstTerms.push_back(&o);
    }
    static void Exchange(auto& a, oaTerm& o) {
        a(o.m_Net);
        a.List(o.m_Pins, 4, [&](oaPin& pin) { a.List(pin.m_Figs, 4, [&](oaShape*& fig) { a.Required(fig); }); });
    }
    static void Exchange(auto& a, oaGroup& o) { a(o.m_Name); }
    static void Exchange(auto& a, oaAppObject& o) { a.Type(o); }
    static void Exchange(auto& a, oaLayer& o) { a(o.m_Number, o.m_Name); }
    static void Exchange(auto& a, oaViaDef& o) {
        bool custom = o.m_Type != oaType::stdViaDef;
        a(custom, o.m_Name, o.m_Layer1, o.m_Layer2);
        o.m_Type = custom ? oaType::other : oaType::stdViaDef;
    }

    // These two list the content of whole files. The numbers tell how many bytes an object of these classes takes at
    // least.
    template <class A>
    static void Exchange(A& a, oaDesign& design) {
        bool hasBlock = design.m_Block != nullptr;
        a(hasBlock);
        if (hasBlock) {
            oaBlock* block = A::k_Reads ? oaBlock::create(&design, 0, 0) : design.m_Block.get();
            a(block->m_DBUPerUU, block->m_UserUnits);
        }
        a.template Objects<oaNet>(4);
        a.template Objects<oaDot, oaEllipse, oaRect, oaPolygon, oaLine, oaPath, oaText>(9);
        a.template Objects<oaVia>(4);
        a.template Objects<oaScalarInst, oaArrayInst>(26);
        a.template Objects<oaInstTerm>(8);
        a.template Objects<oaTerm>(8);
        a.template Objects<oaGroup>(4);
        for (oaGroup* group : design.getGroups()) a.Members(group->m_Members);
        a.AppObjectDefs();
        a.template Objects<oaAppObject>(4);
        a.Props();
        a.Properties();
    }
    static void Exchange(auto& a, oaTech&) {
        a.template Objects<oaLayer>(8);
        a.template Objects<oaViaDef>(13);
        a.Props();
        a.Properties();
    }
};

// Reads through a small window and trusts no number: memory grows with the true size of the file only.
class Internals::Reader {
public:
    static constexpr bool k_Reads = true;

    Reader(oaDatabase& database, const char* mark, files::InputFile file)
        : m_Database(database), m_Store(*database.m_Store), m_File(std::move(file)) {
        // The first pass only checks header and checksum, so that a damaged file is refused before its content has any
        // effect.
        Header header;
        if (m_File.GetSize() < sizeof header) Damaged("is too short");
        const std::uint64_t length = m_File.GetSize() - sizeof header;
        m_File.Read(reinterpret_cast<char*>(&header), sizeof header);
        if (std::memcmp(header.mark, mark, sizeof header.mark)) Damaged("is of another kind");
        if (header.version != k_Version || header.reserved) Damaged("has an unknown version");

        m_WindowSize = static_cast<std::size_t>(std::min<std::uint64_t>(length, k_WindowSize));
        m_Window = std::make_unique_for_overwrite<char[]>(m_WindowSize);
        m_At = m_End = m_Window.get();
        Checksum checksum(length);
        for (m_Unread = length; m_Unread;) {
            Load();
            checksum.Add(m_At, static_cast<std::size_t>(m_End - m_At));
        }
        if (checksum.Get() != header.checksum) Damaged("has a wrong checksum");

        // The second pass reads the content. Most files fit into the window, which then holds all of their content
        // already.
        m_At = m_Window.get();
        if (length <= m_WindowSize) return;
        m_File.Seek(sizeof header);
        m_End = m_At;
        m_Unread = length;
    }

    void Finish() const {
        if (GetLeft()) Damaged("has bytes after its end");
    }

    template <class... T>
    void operator()(T&... values) {
        (Get(values), ...);
    }

    // A pointer that is never null.
    template <class T>
    void Required(T*& object) {
        object = GetFrom<T>(GetNumber());
    }
    void Type(oaAppObject& object) {
        const std::uint32_t index = GetNumber();
        if (index >= m_Defs.size()) Damaged("refers to a missing type");
        SetType(object, *m_Defs[index]);
    }

    template <class T, class F>
    void List(std::vector<T>& list, std::size_t leastSize, F exchange) {
        list.resize(GetCount(leastSize));
        for (T& element : list) exchange(element);
    }

    // Reads objects of the classes T. If there are several classes, a byte before each object tells the place of its
    // class in the list T.
    template <class... T>
    void Objects(std::size_t leastSize) {
        const std::uint32_t count = GetCount(leastSize);
        if (count > k_MaxObjects) Damaged("has too many objects");
        m_Store.tables[std::size_t(std::common_type_t<KindOf<T>...>::value)].reserve(count);
        for (std::uint32_t i = 0; i < count; ++i) {
            std::uint8_t code = 0;
            if constexpr (sizeof...(T) > 1) Get(code);
            if (code >= sizeof...(T)) Damaged("has an unknown class of objects");
            (void)((code-- == 0 && (Format::Exchange(*this, *Add<T>(&m_Database)), true)) || ...);
        }
    }

    void Members(std::vector<oaObject*>& members) {
        List(members, 4, [&](oaObject*& member) { member = &GetObject(GetNumber()); });
    }

    void AppObjectDefs() {
        List(m_Defs, 4, [&](const oaAppObjectDef*& def) {
            oaString name;
            Get(name);
            def = oaAppObjectDef::get(name);
        });
    }

    void Props() {
        for (std::uint32_t count = GetCount(12); count; --count) {
            oaObject& object = GetObject(GetNumber());
            oaString name, value;
            (*this)(name, value);
            object.addProp(std::move(name), std::move(value));
        }
    }

    void Properties() {
        std::uint32_t count = GetCount(15);
        for (m_Store.properties.reserve(count); count; --count) Property();
    }

private:
    template <class T>
    using KindOf = std::integral_constant<oaKind, T::kKind>;

    [[noreturn]] void Damaged(const char* what) const {
        throw oaException(oaError::damaged, Quote(m_File.GetPath()) + " " + what + ".");
    }

    std::uint64_t GetLeft() const { return m_Unread + static_cast<std::uint64_t>(m_End - m_At); }

    void Load() {
        const auto size = static_cast<std::size_t>(std::min<std::uint64_t>(m_Unread, m_WindowSize));
        m_File.Read(m_Window.get(), size);
        m_Unread -= size;
        m_At = m_Window.get();
        m_End = m_At + size;
    }

    void GetBytes(void* to, std::size_t size) {
        if (!size) return;  // then `to` may be null
        if (size <= static_cast<std::size_t>(m_End - m_At)) {
            std::memcpy(to, m_At, size);
            m_At += size;
        } else {
            GetAcrossWindows(static_cast<char*>(to), size);
        }
    }
    void GetAcrossWindows(char* to, std::size_t size) {
        if (size > GetLeft()) Damaged("ends too early");
        while (size) {
            if (m_At == m_End) Load();
            const std::size_t part = std::min(size, static_cast<std::size_t>(m_End - m_At));
            std::memcpy(to, m_At, part);
            m_At += part, to += part, size -= part;
        }
    }

    std::uint32_t GetNumber() {
        std::uint32_t number;
        Get(number);
        return number;
    }
    // The number of elements in a list. Each of them takes at least `leastSize` bytes.
    std::uint32_t GetCount(std::size_t leastSize) {
        const std::uint32_t count = GetNumber();
        if (count > GetLeft() / leastSize) Damaged("ends too early");
        return count;
    }

    template <Plain T>
    void Get(T& value) {
        GetBytes(&value, sizeof value);
    }
    void Get(bool& value) {
        std::uint8_t byte;
        Get(byte);
        if (byte > 1) Damaged("has an unknown code");
        value = byte;
    }
    void Get(oaString& text) {
        const std::uint32_t size = GetCount(1);
        if (size <= static_cast<std::size_t>(m_End - m_At)) {
            text.assign(m_At, size);
            m_At += size;
        } else {
            text.resize(size);
            GetBytes(text.data(), size);
        }
    }
    void Get(std::span<const oaPoint>& points) {
        const std::span<oaPoint> room = m_Store.MakePoints(GetCount(sizeof(oaPoint)));
        GetBytes(room.data(), room.size_bytes());
        points = room;
    }
    void Get(const MasterName*& master) {
        (*this)(m_Master.lib, m_Master.cell, m_Master.view);
        master = m_Store.Keep(m_Master);
    }
    void Get(oaTransform& transform) {
        std::uint8_t orient;
        (*this)(transform.offset, orient);
        if (orient > std::uint8_t(oaOrient::MXR90)) Damaged("has an unknown orientation");
        transform.orient = oaOrient(orient);
    }
    void Get(oaNet*& net) {
        const std::uint32_t index = GetNumber();
        net = index == k_None ? nullptr : GetFrom<oaNet>(index);
    }
    void Get(Reference& reference) {
        Get(reference.code);  // objects that come from a file are of generation 0
        if (reference.code != k_None) GetObject(reference.code);
    }

    template <class T>
    T* GetFrom(std::uint32_t index) {
        const ObjectTable& table = m_Store.tables[std::size_t(T::kKind)];
        if (index >= table.size()) Damaged("refers to a missing object");
        return static_cast<T*>(table[index]);
    }
    oaObject& GetObject(std::uint32_t code) {
        oaObject* object = ObjectAt(&m_Database, code);
        if (!object) Damaged("refers to a missing object");
        return *object;
    }

    void Property() {
        oaString name;
        std::uint8_t type, kind;
        (*this)(name, type, kind);
        const std::uint32_t defIndex = GetNumber();
        if (type >= k_ValueType<void*> || kind >= k_KindCount) Damaged("has an unknown code");
        if ((oaKind(kind) == oaKind::appObject) != (defIndex < m_Defs.size())) Damaged("refers to a missing type");
        const oaOwner owner = defIndex < m_Defs.size() ? oaOwner(m_Defs[defIndex]) : oaOwner(oaKind(kind));

        ReadColumn<std::int32_t>(type, name, owner) || ReadColumn<double>(type, name, owner) ||
            ReadColumn<oaString>(type, name, owner) || ReadColumn<std::uint8_t>(type, name, owner) ||
            ReadColumn<std::int64_t>(type, name, owner) || ReadColumn<Reference>(type, name, owner);
    }

    // Returns false when `type` isn't the number of the type T.
    template <class T>
    bool ReadColumn(std::uint8_t type, const oaString& name, const oaOwner& owner) {
        if (type != k_ValueType<T>) return false;
        Column<T> read(&m_Store.pool);
        GetValues(&read.fallback, 1);

        oaAppDef::Default fallback = std::monostate();
        if constexpr (!std::same_as<T, Reference>) fallback = read.fallback;
        const oaAppDef* def = Define(name, k_DefTypes[type], owner, std::move(fallback), true);
        if (m_Store.Find(def->m_Number)) Damaged("has a definition twice");
        ObjectStore::Property& property = m_Store.Add(def, def->m_Number, std::move(read));
        auto& column = std::get<Column<T>>(property.values);

        const std::uint32_t count = GetCount(13);
        column.Reserve(count);
        std::uint64_t next = 0;
        for (std::uint32_t i = 0; i < count; ++i) {
            const std::uint32_t number = GetNumber();
            std::uint64_t has;
            Get(has);
            if (number < next || !has) Damaged("has values out of order");
            next = std::uint64_t(number) + 1;
            CheckOwners(*def, number, has);
            m_Store.AddCandidate(owner.kind, number, property);
            auto& block = column.MakeBlock(number);
            block.has = has;
            block.values.resize(CountBits(has));
            GetValues(block.values.data(), block.values.size());
        }
        return true;
    }

    void CheckOwners(const oaAppDef& def, std::uint32_t block, std::uint64_t has) {
        const oaKind kind = def.m_Owner.kind;
        const ObjectTable& table = m_Store.tables[std::size_t(kind)];
        const std::uint64_t count = kind == m_Database.m_Kind ? 1 : table.size();
        if (std::uint64_t(block) * k_BlockSize + static_cast<std::uint64_t>(std::bit_width(has)) > count) {
            Damaged("has values of missing objects");
        }
        if (kind != oaKind::appObject) return;
        for (; has; has &= has - 1) {
            const std::size_t index =
                std::size_t(block) * k_BlockSize + static_cast<std::size_t>(std::countr_zero(has));
            if (!IsOwned(def, *table[index])) Damaged("has values of objects of another type");
        }
    }

    template <class T>
    void GetValues(T* values, std::size_t count) {
        if constexpr (Plain<T>) {
            GetBytes(values, count * sizeof(T));
            if constexpr (std::same_as<T, std::uint8_t>) {
                if (std::any_of(values, values + count, [](T value) { return value > 1; })) {
                    Damaged("has an unknown code");
                }
            }
        } else {
            for (std::size_t i = 0; i < count; ++i) Get(values[i]);
        }
    }

    oaDatabase& m_Database;
    ObjectStore& m_Store;
    files::InputFile m_File;
    std::vector<const oaAppObjectDef*> m_Defs;
    MasterName m_Master;  // the last one that was read; the next one reuses the memory of its texts

    std::unique_ptr<char[]> m_Window;
    std::size_t m_WindowSize = 0;
    const char* m_At = nullptr;   // the next byte
    const char* m_End = nullptr;  // of what is in the window
    std::uint64_t m_Unread = 0;   // bytes of the file after the window
};

// The numbers that objects get in a file. Destroyed objects and those not meant to be stored are left out.
struct Internals::StoredObjects {
    explicit StoredObjects(const oaDatabase& database) {
        const ObjectStore& store = *database.m_Store;
        for (std::size_t kind = 0; kind < k_KindCount; ++kind) {
            const ObjectTable& table = store.tables[kind];
            if (std::all_of(table.begin(), table.end(), [](const oaObject* object) { return IsStored(object); })) {
                continue;
            }
            std::uint32_t next = 0;
            for (oaObject* object : table) indices[kind].push_back(IsStored(object) ? next++ : k_None);
        }
        for (oaObject* object : store.tables[std::size_t(oaKind::appObject)]) {
            if (object) AddDef(DefOf(static_cast<const oaAppObject&>(*object)));
        }
        for (const ObjectStore::Property& property : store.properties) {
            if (property.def->m_Stored && property.def->m_Owner.appObject) AddDef(property.def->m_Owner.appObject);
        }
    }

    static bool IsStored(const oaObject* object) {
        if (!object) return false;
        if (const auto* term = as<oaInstTerm>(object)) return term->m_Inst->m_Stored;
        if (const auto* inst = as<oaInst>(object)) return inst->m_Stored;
        return true;
    }

    std::uint32_t IndexOf(oaKind kind, std::uint32_t index) const {
        const std::vector<std::uint32_t>& moved = indices[std::size_t(kind)];
        return moved.empty() ? index : moved[index];
    }
    // The form in which files refer to the object.
    std::uint32_t CodeOf(oaKind kind, std::uint32_t index) const {
        const std::uint32_t stored = IndexOf(kind, index);
        return stored == k_None ? k_None : static_cast<std::uint32_t>(kind) * k_MaxObjects + stored;
    }
    std::uint32_t CodeOf(const oaObject* object) const {
        return object ? CodeOf(object->m_Kind, object->m_Index) : k_None;
    }

    // For each kind, the stored index by the index in memory. The list is empty when both are the same.
    std::array<std::vector<std::uint32_t>, k_KindCount> indices;
    std::vector<const oaAppObjectDef*> defs;  // types of application objects
    std::unordered_map<const oaAppObjectDef*, std::uint32_t> defIndices;

private:
    void AddDef(const oaAppObjectDef* def) {
        if (defIndices.try_emplace(def, static_cast<std::uint32_t>(defs.size())).second) defs.push_back(def);
    }
};

// Writes to the file. Without a file it only measures the length, since the checksum can't start before the length is
// known.
class Internals::Writer {
public:
    static constexpr bool k_Reads = false;

    Writer(oaDatabase& database, const StoredObjects& stored, files::Replacement* file, std::uint64_t length)
        : m_Database(database), m_Store(*database.m_Store), m_Stored(stored), m_File(file), m_Checksum(length) {}

    // The length of the content, and its checksum when there is a file.
    std::pair<std::uint64_t, std::uint64_t> Finish() {
        Flush();
        return {m_Length, m_Checksum.Get()};
    }

    template <class... T>
    void operator()(const T&... values) {
        (Put(values), ...);
    }

    void Required(const oaObject* object) { Put(m_Stored.IndexOf(object->m_Kind, object->m_Index)); }
    void Type(const oaAppObject& object) { Put(m_Stored.defIndices.at(DefOf(object))); }

    template <class T, class F>
    void List(std::vector<T>& list, std::size_t, F exchange) {
        PutCount(list.size());
        for (T& element : list) exchange(element);
    }

    template <class... T>
    void Objects(std::size_t) {
        const ObjectTable& table = m_Store.tables[std::size_t(std::common_type_t<KindOf<T>...>::value)];
        PutCount(static_cast<std::size_t>(std::count_if(
            table.begin(), table.end(), [](const oaObject* object) { return StoredObjects::IsStored(object); })));
        for (oaObject* object : table) {
            if (!StoredObjects::IsStored(object)) continue;
            std::uint8_t code = 0;
            (void)(PutObject<T>(object, code++, sizeof...(T) > 1) || ...);
        }
    }

    void Members(const std::vector<oaObject*>& members) {
        std::vector<std::uint32_t> codes;
        for (const oaObject* member : members) {
            if (const std::uint32_t code = m_Stored.CodeOf(member); code != k_None) codes.push_back(code);
        }
        List(codes, 4, [&](std::uint32_t code) { Put(code); });
    }

    void AppObjectDefs() {
        PutCount(m_Stored.defs.size());
        for (const oaAppObjectDef* def : m_Stored.defs) Put(def->m_Name);
    }

    void Props() {
        std::vector<std::pair<std::uint32_t, const oaProp*>> props;
        for (std::size_t kind = 0; kind < k_KindCount; ++kind) {
            m_Store.props[kind].ForEach([&](std::uint32_t index, const std::vector<oaProp>& values) {
                const std::uint32_t code = m_Stored.CodeOf(oaKind(kind), index);
                if (code == k_None) return;
                for (const oaProp& prop : values) props.emplace_back(code, &prop);
            });
        }
        List(props, 12, [&](const auto& prop) { (*this)(prop.first, prop.second->m_Name, prop.second->m_Value); });
    }

    void Properties() {
        const auto isStored = [](const ObjectStore::Property& property) { return property.def->m_Stored; };
        PutCount(
            static_cast<std::size_t>(std::count_if(m_Store.properties.begin(), m_Store.properties.end(), isStored)));
        for (const ObjectStore::Property& property : m_Store.properties) {
            if (!isStored(property)) continue;
            const oaAppDef& def = *property.def;
            (*this)(def.m_Name, static_cast<std::uint8_t>(property.values.index()),
                    static_cast<std::uint8_t>(def.m_Owner.kind));
            Put(def.m_Owner.appObject ? m_Stored.defIndices.at(def.m_Owner.appObject) : k_None);
            std::visit([&](const auto& column) { PutColumn(column, def.m_Owner.kind); }, property.values);
        }
    }

private:
    template <class T>
    using KindOf = std::integral_constant<oaKind, T::kKind>;

    // Returns false when the object is no T.
    template <class T>
    bool PutObject(oaObject* object, std::uint8_t code, bool withCode) {
        T* known = as<T>(object);
        if (!known) return false;
        if (withCode) Put(code);
        Format::Exchange(*this, *known);
        return true;
    }

    void PutBytes(const void* from, std::size_t size) {
        if (!size) return;  // then `from` may be null
        if (size < k_WindowSize - m_Used) {
            std::memcpy(m_Window.get() + m_Used, from, size);
            m_Used += size;
        } else {
            PutAcrossWindows(static_cast<const char*>(from), size);
        }
    }
    void PutAcrossWindows(const char* from, std::size_t size) {
        while (size) {
            const std::size_t part = std::min(size, k_WindowSize - m_Used);
            std::memcpy(m_Window.get() + m_Used, from, part);
            m_Used += part, from += part, size -= part;
            if (m_Used == k_WindowSize) Flush();
        }
    }
    void Flush() {
        if (m_File) {
            m_Checksum.Add(m_Window.get(), m_Used);
            m_File->Write(m_Window.get(), m_Used);
        }
        m_Length += std::exchange(m_Used, 0);
    }

    void PutCount(std::size_t count) {
        if (count >= k_None) throw oaException(oaError::badArgument, "A text or list is too long to be stored.");
        Put(static_cast<std::uint32_t>(count));
    }

    template <Plain T>
    void Put(const T& value) {
        PutBytes(&value, sizeof value);
    }
    void Put(const bool& value) { Put(static_cast<std::uint8_t>(value)); }
    void Put(const oaString& text) {
        PutCount(text.size());
        PutBytes(text.data(), text.size());
    }
    void Put(std::span<const oaPoint> points) {
        PutCount(points.size());
        PutBytes(points.data(), points.size_bytes());
    }
    void Put(const MasterName* const& master) { (*this)(master->lib, master->cell, master->view); }
    void Put(const oaTransform& transform) { (*this)(transform.offset, static_cast<std::uint8_t>(transform.orient)); }
    void Put(oaNet* const& net) { Put(net ? m_Stored.IndexOf(oaKind::net, net->m_Index) : k_None); }
    void Put(const Reference& reference) { Put(m_Stored.CodeOf(Resolve(&m_Database, reference))); }

    template <class T>
    void PutColumn(const Column<T>& column, oaKind kind) {
        if constexpr (!std::same_as<T, void*>) {  // pointers are never stored
            Put(column.fallback);
            if (m_Stored.indices[std::size_t(kind)].empty()) return PutBlocks(column);
            Column<T> moved;
            column.ForEach([&](std::uint32_t index, const T& value) {
                if (const std::uint32_t stored = m_Stored.IndexOf(kind, index); stored != k_None) {
                    moved.Make(stored) = value;
                }
            });
            PutBlocks(moved);
        }
    }
    template <class T>
    void PutBlocks(const Column<T>& column) {
        const auto blocks = column.GetSorted();
        PutCount(blocks.size());
        for (const auto& [number, block] : blocks) {
            (*this)(number, block->has);
            if constexpr (Plain<T>) {
                PutBytes(block->values.data(), block->values.size() * sizeof(T));
            } else {
                for (const T& value : block->values) Put(value);
            }
        }
    }

    oaDatabase& m_Database;
    const ObjectStore& m_Store;
    const StoredObjects& m_Stored;
    files::Replacement* m_File;
    Checksum m_Checksum;
    std::unique_ptr<char[]> m_Window = std::make_unique_for_overwrite<char[]>(k_WindowSize);
    std::size_t m_Used = 0;
    std::uint64_t m_Length = 0;  // without what is in the window
};

template <class Database>
bool Internals::ReadFile(Database& database, const files::Path& path) {
    std::optional<files::InputFile> file = files::InputFile::Open(path);
    if (!file) return false;
    Reader reader(database, k_Mark<Database>, std::move(*file));
    Format::Exchange(reader, database);
    reader.Finish();
    return true;
}

template <class Database>
void Internals::WriteFile(Database& database, const files::Path& path) {
    const StoredObjects stored(database);
    const auto exchange = [&](files::Replacement* file, std::uint64_t length) {
        Writer writer(database, stored, file, length);
        Format::Exchange(writer, database);
        return writer.Finish();
    };
    const std::uint64_t length = exchange(nullptr, 0).first;

    files::Replacement file(path);
    Header header;
    std::memcpy(header.mark, k_Mark<Database>, sizeof header.mark);
    file.Seek(sizeof header);
    header.checksum = exchange(&file, length).second;
    file.Seek(0);
    file.Write(reinterpret_cast<const char*>(&header), sizeof header);
    file.Commit();
}

bool ReadDatabase(oaDesign& design, const files::Path& path) {
    return OnDisk([&] { return Internals::ReadFile(design, path); });
}
bool ReadDatabase(oaTech& tech, const files::Path& path) {
    return OnDisk([&] { return Internals::ReadFile(tech, path); });
}
void WriteDatabase(oaDesign& design, const files::Path& path) {
    OnDisk([&] { Internals::WriteFile(design, path); });
}
void WriteDatabase(oaTech& tech, const files::Path& path) {
    OnDisk([&] { Internals::WriteFile(tech, path); });
}

}  // namespace OpenAccess_4
