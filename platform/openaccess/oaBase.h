#pragma once

#include <compare>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

// Text, points and errors of the stored object database.

namespace oaCommon {

// Deliberately not derived from std::exception: callers handle the two separately.
class IException {
public:
    IException(unsigned id, std::string text) : m_Id(id), m_Text(std::move(text)) {}
    virtual ~IException() = default;

    unsigned getId() const { return m_Id; }
    const std::string& getText() const { return m_Text; }

private:
    unsigned m_Id;
    std::string m_Text;
};

}  // namespace oaCommon

namespace OpenAccess_4 {

// Names and paths are UTF-8, all other text is plain bytes.
class oaString : public std::string {
public:
    using std::string::string;
    oaString(std::string text = {}) : std::string(std::move(text)) {}

    // Sets this text to what printf would print.
    [[gnu::format(printf, 2, 3)]] void format(const char* pattern, ...);

    // `ignoreCase` concerns the ASCII letters only.
    bool isEqual(const oaString& other, bool ignoreCase = false) const;
};

using oaScalarName = oaString;  // names of libraries, cells and views
using oaName = oaString;        // names of objects in a design

enum class oaError : unsigned {
    notInitialised = 1,  // before oaDesignInit
    badArgument,         // a name that is forbidden or taken already, a number out of range, an unknown mode
    wrongObject,         // null, or an object of another kind, type or design
    notFound,            // no such file to open
    readOnly,            // save of a database opened for reading
    locked,              // another process or library holds the write lock
    damaged,             // a stored file fails its checks or has a newer version
    file                 // the operating system refused; see getLastOSError
};

class oaException : public oaCommon::IException {
public:
    oaException(oaError error, std::string text, std::uint64_t osError = 0)
        : IException(static_cast<unsigned>(error), std::move(text)), m_OSError(osError) {}

    // errno or GetLastError() at the failure, else 0.
    std::uint64_t getLastOSError() const { return m_OSError; }

private:
    std::uint64_t m_OSError;
};

struct oaPoint {
    std::int32_t x = 0, y = 0;
    friend bool operator==(const oaPoint&, const oaPoint&) = default;
};

struct oaBox {
    std::int32_t left = 0, bottom = 0, right = 0, top = 0;
    friend bool operator==(const oaBox&, const oaBox&) = default;
};

// Turns are counter-clockwise; MY mirrors at the y axis, MX at the x axis, before the turn. Files store these numbers.
enum class oaOrient : std::uint8_t { R0, R90, R180, R270, MY, MYR90, MX, MXR90 };

struct oaTransform {
    oaPoint offset;
    oaOrient orient = oaOrient::R0;
    friend bool operator==(const oaTransform&, const oaTransform&) = default;
};

class oaPointArray : public std::vector<oaPoint> {
public:
    using vector::vector;
    oaPointArray(std::span<const oaPoint> points) : vector(points.begin(), points.end()) {}

    // Drops points equal to the one before; when `closed`, also a last point equal to the first.
    void compress(bool closed);
};

}  // namespace OpenAccess_4
