/*
 * Compares and exchanges the data of library models, each time after ModelImpl has handled the
 * common part.
 */
#include "Dravel/LibraryModel.h"

#include "plinth/Fields.h"

namespace tov {

bool LibraryModelImpl::IsEqual(const ILibraryModelImpl* other) const {
    // Has to be far below the values compared: 1e-12 and 2e-12 differ by 1e-12 and stay distinct.
    constexpr double k_Tolerance = 1e-18;
    return other && m_LibraryPath.CompareNoCase(other->GetLibraryPath()) == 0 &&
           m_LibraryPart.CompareNoCase(other->GetLibraryPart()) == 0 &&
           std::abs(m_NominalValue - other->GetNominalValue()) < k_Tolerance;
}

bool LibraryModelImpl::IsEqual(const ModelImpl* other) const {
    return ModelImpl::IsEqual(other) && IsEqual(other->GetLibraryModelImpl());
}

bool LibraryModelImpl::Write(io::CBlock& func) const {
    ModelImpl::Write(func);
    io::CReadError ignored;
    ExchangeFields(*this, func, /*read=*/false, ignored);
    return true;
}

bool LibraryModelImpl::Read(io::CBlock& func) {
    ModelImpl::Read(func);
    // Otherwise a block without this value would leave the number from before the read.
    m_NominalValue = 0;
    io::CReadError ignored;
    ExchangeFields(*this, func, /*read=*/true, ignored);
    return true;
}

}  // namespace tov
