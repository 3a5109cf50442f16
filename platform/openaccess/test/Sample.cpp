#include <fstream>
#include <iterator>
#include <map>
#include <sstream>

#include "Fixture.h"

namespace OpenAccess_4 {

namespace {

const AppProperty<oaNet, std::int32_t> k_Id{"id", -1};
const AppProperty<oaNet, double> k_Length{"length", 0.5};
const AppProperty<oaNet, bool> k_Checked{"checked"};
const AppProperty<oaNet, std::int64_t> k_Changed{"changed"};
const AppProperty<oaNet, oaString> k_Remark{"remark", "none"};
const AppProperty<oaNet, void*> k_HostNet{"hostNet", nullptr, false};
const AppProperty<oaNet, std::int32_t> k_Scratch{"scratch", 0, false};
const AppProperty<oaShape, oaObject*> k_Any{"any"};
const AppProperty<oaInst, std::int32_t> k_Place{"place"};
const AppProperty<oaAppObject, std::int32_t> k_X{"typePoint", "x"};
const AppProperty<oaAppObject, oaAppObject*> k_Next{"typePoint", "next"};
const AppProperty<oaDesign, oaAppObject*> k_First{"first"};
const AppProperty<oaTech, std::int32_t> k_TechId{"techId"};
const AppProperty<oaLayer, oaLayer*> k_Above{"above"};

class Dumper {
public:
    template <class T>
    void Walk(const char* title, const T& objects) {
        for (std::size_t i = 0; oaObject * object : objects) {
            m_Names[object] = title + std::to_string(i++);
            m_Objects.push_back(object);
        }
    }

    std::string Get() {
        for (oaObject* object : m_Objects) {
            m_Out << m_Names[object] << ' ' << int(object->getType());
            ShowData(object);
            for (const oaAppDef* def : object->getAppDefs()) {
                m_Out << ' ' << def->getName() << '=';
                ShowValue(def, object);
            }
            for (const oaProp& prop : object->getProps()) m_Out << ' ' << prop.getName() << ':' << prop.getValue();
            m_Out << '\n';
        }
        return m_Out.str();
    }

private:
    template <class... T>
    void Show(const T&... values) {
        ((m_Out << ' ', Put(values)), ...);
    }
    template <class T>
    void Put(const T& value) {
        m_Out << value;
    }
    void Put(oaPoint p) { m_Out << p.x << ',' << p.y; }
    void Put(const oaBox& b) { m_Out << b.left << ',' << b.bottom << ',' << b.right << ',' << b.top; }
    void Put(const oaTransform& t) { Put(t.offset), m_Out << '/' << int(t.orient); }
    void Put(std::span<const oaPoint> points) {
        for (const oaPoint p : points) Put(p), m_Out << ';';
    }
    void PutObject(const oaObject* object) { m_Out << (object ? m_Names[object] : "null"); }
    template <class T>
    void PutObjects(const std::vector<T*>& objects) {
        m_Out << " (";
        for (const oaObject* object : objects) PutObject(object), m_Out << ' ';
        m_Out << ')';
    }

    void ShowData(oaObject* object) {
        if (auto* design = as<oaDesign>(object)) {
            const oaBlock* block = design->getTopBlock();
            Show(design->getLibName(), design->getCellName(), design->getViewName());
            Show(block->getDBUPerUU(), block->getUserUnits());
        }
        if (auto* net = as<oaNet>(object)) Show(net->getName());
        if (auto* shape = as<oaShape>(object)) Show(shape->getLayerNum(), ""), PutObject(shape->getNet());
        if (auto* rect = as<oaRect>(object)) Show(rect->getBBox());
        if (auto* ellipse = as<oaEllipse>(object)) Show(ellipse->getBBox());
        if (auto* polygon = as<oaPolygon>(object)) Show(polygon->getPoints());
        if (auto* line = as<oaLine>(object)) Show(line->getPoints());
        if (auto* path = as<oaPath>(object)) {
            Show(path->getPoints(), path->getWidth(), path->getStyle(), path->getBeginExt(), path->getEndExt());
        }
        if (auto* text = as<oaText>(object)) {
            Show(text->getText(), text->getHeight(), text->getOrigin(), int(text->getOrient()));
        }
        if (auto* via = as<oaVia>(object)) Show(""), PutObject(via->getNet());
        if (auto* inst = as<oaInst>(object)) {
            Show(inst->getName(), inst->getLibName(), inst->getCellName(), inst->getViewName(), inst->getTransform());
            PutObjects(inst->getInstTerms());
        }
        if (auto* array = as<oaArrayInst>(object))
            Show(array->getRows(), array->getColumns(), array->getTransform(1, 2));
        if (auto* term = as<oaInstTerm>(object)) Show(""), PutObject(term->getNet());
        if (auto* term = as<oaTerm>(object)) {
            Show(""), PutObject(term->getNet());
            for (const oaPin& pin : term->getPins()) PutObjects(pin.getFigs());
        }
        if (auto* group = as<oaGroup>(object)) Show(group->getName()), PutObjects(group->getMembers());
        if (auto* layer = as<oaLayer>(object)) Show(layer->getNumber(), layer->getName());
        if (auto* def = as<oaViaDef>(object)) Show(def->getName(), def->getLayer1Num(), def->getLayer2Num());
    }

    void ShowValue(const oaAppDef* def, const oaObject* object) {
        switch (def->getType()) {
            case oaType::intDef: m_Out << def->getInt(object); break;
            case oaType::doubleDef: m_Out << def->getDouble(object); break;
            case oaType::stringDef: m_Out << def->getString(object); break;
            case oaType::booleanDef: m_Out << def->getBoolean(object); break;
            case oaType::timeDef: m_Out << def->getTime(object); break;
            case oaType::interDef: PutObject(def->getInter(object)); break;
            default: m_Out << def->getVoid(object);
        }
    }

    std::vector<oaObject*> m_Objects;
    std::map<const oaObject*, std::string> m_Names;
    std::ostringstream m_Out;
};

std::vector<oaObject*> GetInstTerms(const oaBlock* block) {
    std::vector<oaObject*> terms;
    for (const oaInst* inst : block->getInsts()) {
        terms.insert(terms.end(), inst->getInstTerms().begin(), inst->getInstTerms().end());
    }
    return terms;
}

}  // namespace

std::string GetContent(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void SetContent(const std::string& path, const std::string& content) {
    std::filesystem::remove(path);  // truncating it instead could wait for the disk
    std::ofstream(path, std::ios::binary).write(content.data(), static_cast<std::streamsize>(content.size()));
}

void FillSample(oaDesign* design) {
    oaBlock* block = oaBlock::create(design, 1000, 2);
    oaNet* vcc = oaNet::create(block, "VCC");
    oaNet* gnd = oaNet::create(block, "GND");
    oaDot* dot = oaDot::create(block, 1);
    oaShape* rect = oaRect::create(block, -2, {0, 1, 500, 200}, vcc);
    oaShape* ellipse = oaEllipse::create(block, 3, {-5, -5, 5, 5});
    oaShape* polygon = oaPolygon::create(block, 3, {{0, 0}, {9, 0}, {9, 9}}, gnd);
    oaShape* line = oaLine::create(block, 4, {{1, 2}, {3, 4}});
    oaShape* path = oaPath::create(block, 4, {{1, 2}, {3, 4}}, 50, 3, 7, 8, gnd);
    oaShape* text = oaText::create(block, 5, "caf\xE9", 100, {{7, 8}, oaOrient::MXR90});
    oaVia* via = oaVia::create(block, gnd);
    oaVia::create(block);

    // An expanded element of the array is never stored, nor are its terminal and properties.
    const oaTransform at{{10, 20}, oaOrient::R90};
    oaInst* array = oaArrayInst::create(block, "fp", "res", "layout", "R", at, 2, 3, {100, -50});
    oaInst* element = oaScalarInst::create(block, "fp", "res", "layout", "R_0_0", at, false);
    oaInst* inst = oaScalarInst::create(block, "fp", "cap", "layout", "C1", at);
    inst->setMaster("fp2", "cap2", "layout2");
    oaInstTerm* elementTerm = oaInstTerm::create(element, vcc);
    oaInstTerm* instTerm = oaInstTerm::create(inst, gnd);
    oaInstTerm::create(inst);
    k_Place.set(element, 1);
    k_Place.set(inst, 2);

    oaTerm* term = oaTerm::create(block, vcc);
    term->addPin({rect, dot});
    term->addPin({});

    oaGroup* inner = oaGroup::create(design, "inner");
    oaGroup* outer = oaGroup::create(design, "before");
    outer->setName("outer");
    for (oaObject* member : std::initializer_list<oaObject*>{inner, element, elementTerm, inst, instTerm, text, vcc}) {
        outer->addMember(member);
    }

    // `first` refers to a point that is then destroyed. The next new point takes its place in the table, but `first`
    // must not refer to that one.
    const oaAppObjectDef* point = oaAppObjectDef::get("typePoint");
    oaAppObject* other = oaAppObject::create(oaAppObjectDef::get("typeOther"), design);
    oaAppObject* first = oaAppObject::create(point, design);
    oaAppObject* gap = oaAppObject::create(point, design);
    oaAppObject* last = oaAppObject::create(point, design);
    k_X.set(first, 10);
    k_X.set(gap, 20);
    k_Next.set(first, last);
    last->destroy();
    last = oaAppObject::create(point, design);
    gap->destroy();
    k_X.set(last, 30);
    k_Next.set(last, first);
    k_First.set(design, first);

    k_Remark.set(gnd, "ground");
    k_Id.set(vcc, 3);
    k_Id.set(gnd, -1);
    k_Length.set(gnd, 0.1);
    k_Checked.set(gnd, true);
    k_Changed.set(gnd, std::int64_t(1) << 40);
    k_HostNet.set(gnd, design);
    k_Scratch.set(gnd, 1);
    k_Any.set(dot, design);
    k_Any.set(rect, vcc);
    k_Any.set(ellipse, rect);
    k_Any.set(polygon, via);
    k_Any.set(line, array);
    k_Any.set(path, instTerm);
    k_Any.set(text, term);
    k_Any.set(oaDot::create(block, 1), outer);
    k_Any.set(oaDot::create(block, 1), other);
    k_Any.set(oaDot::create(block, 1), element);
    k_Any.set(oaDot::create(block, 1), nullptr);

    design->addProp("board", "7");
    inst->addProp("value", "10u");
    inst->addProp("value", "22u");
    element->addProp("value", "1k");
}

void FillSample(oaTech* tech) {
    oaLayer* top = oaLayer::create(tech, 1, "TOP");
    oaLayer* bottom = oaLayer::create(tech, -2, "BOTTOM");
    oaViaDef::create(tech, "standard", 1, -2, false);
    oaViaDef::create(tech, "custom", -2, 1);
    k_TechId.set(tech, 4);
    k_Above.set(bottom, top);
    top->addProp("colour", "red");
}

std::string Dump(oaDesign* design) {
    const oaBlock* block = design->getTopBlock();
    Dumper dumper;
    dumper.Walk("design", std::vector<oaObject*>{design});
    dumper.Walk("net", block->getNets());
    dumper.Walk("shape", block->getShapes());
    dumper.Walk("via", block->getVias());
    dumper.Walk("inst", block->getInsts());
    dumper.Walk("instTerm", GetInstTerms(block));
    dumper.Walk("term", block->getTerms());
    dumper.Walk("group", design->getGroups());
    dumper.Walk("other", design->getAppObjects(oaAppObjectDef::get("typeOther")));
    dumper.Walk("point", design->getAppObjects(oaAppObjectDef::get("typePoint")));
    return dumper.Get();
}

std::string Dump(oaTech* tech) {
    Dumper dumper;
    dumper.Walk("tech", std::vector<oaObject*>{tech});
    dumper.Walk("layer", tech->getLayers());
    dumper.Walk("viaDef", tech->getViaDefs());
    return dumper.Get();
}

}  // namespace OpenAccess_4
