/*
 * Lets one exchange function serve both directions: DoDataExchange gets a flag, and ExchangeBlock
 * and ExchangeFunc either find an existing part or append a new one. When reading, they return
 * null for a missing part; when writing, they never do.
 */
#include "plinth/Exchange.h"

namespace io {

CBlock* ExchangeBlock(CBlock& parent, bool read, std::wstring_view key) {
    return read ? parent.FindBlock(key) : &parent.AddBlock(AString(key));
}
CBlock* ExchangeFunc(CBlock& parent, bool read, std::wstring_view key) {
    return read ? parent.FindFunc(key) : &parent.AddFunc(AString(key));
}

ReadError ReadNumbers(const CBlock& func, std::span<double> numbers) {
    if (func.Items().size() < numbers.size()) return kReadBad;
    std::vector<double> found(numbers.size());
    for (size_t i = 0; i < numbers.size(); ++i) {
        const CBlock_item& item = func.Items()[i];
        // Each number must be an unnamed value. Items beyond the wanted ones are ignored, so four
        // numbers fill a span of three.
        if (!item.GetItemName().empty() || !item.AsValue() || !item.AsValue()->Query(found[i])) return kReadBad;
    }
    // Copied only now, so that a bad item leaves `numbers` untouched.
    std::ranges::copy(found, numbers.begin());
    return kReadOk;
}

ReadError ReadNumbers(const CBlock& block, std::wstring_view func, std::span<double> numbers) {
    const CBlock* found = block.FindFunc(func);
    return found ? ReadNumbers(*found, numbers) : kReadMissing;
}

ReadError CStreamio_block_object::Read(CBlock& block) { return DoDataExchange(block, true); }

bool CStreamio_block_object::Write(CBlock& block) const {
    // DoDataExchange isn't const because it also reads. Writing changes nothing.
    return const_cast<CStreamio_block_object*>(this)->DoDataExchange(block, false) == kReadOk;
}

AString CStreamio_block_object::Pack() const {
    CBlock block(GetItemName());
    Write(block);
    return block.Pack();
}

bool CStreamio_block_object::Unpack(const AString& text) {
    CBlock block;
    const bool isWhole = block.Unpack(text);
    // Read comes first so that a damaged text still delivers what could be unpacked.
    return Read(block) >= 0 && isWhole;
}
}  // namespace io
