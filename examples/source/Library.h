#pragma once

#include <vector>

#include "DesignLib.h"
#include "EKUtil.h"
#include "Schema.h"
#include "openaccess/oaLib.h"

// What all parts of the example share. The example uses the same code as the translator: the constants in Schema.h name
// the properties, and each kind of record writes its own text.
namespace ponx::example {

// Amounts are SI everywhere: 0.2_mm is 0.0002.
inline double operator""_mm(long double number) { return Units::ConvertToSI(double(number), Units::kMillimetre); }
inline Value InMillimetres(double amount) { return {amount, Units::kMillimetre}; }

inline oaString Pack(const io::CBlock& block) { return AStringToOAString_G(block.Pack()); }

// An OpenAccess library while it is written: a directory with a technology database, which holds layers and via
// definitions, and one design for each cell. A database has libraries of three kinds, and a list for each kind that
// names them.
class Library {
public:
    static constexpr char k_View[] = "layout";  // each cell has this one view

    // `database` is the directory, with a separator at its end. Without one, the library lands beside the directory.
    Library(const AString& database, DesignLib::Kind kind);

    static oaScalarName GetName(DesignLib::Kind kind);  // "footprint1"
    oaTech* GetTech() const { return m_Tech; }
    oaDesign* AddCell(const oaScalarName& name, int id);  // the id is unique in the database
    void Save();                                          // all of it, and closes it

private:
    oaLib* m_Lib;
    oaTech* m_Tech;
    std::vector<oaDesign*> m_Designs;
    oaLibDefList m_List;
};

}  // namespace ponx::example
