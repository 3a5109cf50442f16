/*
 * Turns the exception that is being handled into text, a severity and a kind, and sends them to
 * the host's sink. Messages raised on purpose take the same path: they are thrown inside Guarded,
 * which catches them and calls ReportException, so errors and warnings are classified in one
 * place.
 */
#include "HandlerSet.h"

#include "Pontis.h"
#include "openaccess/oaBase.h"
#include "plinth/Report.h"

namespace ponx {

CaughtException::CaughtException() {
    try {
        // Rethrows the current exception so that the clauses below can sort it by type. With none
        // being handled, this ends the program.
        throw;
    } catch (const OpenAccess_4::oaException& error) {
        kind = 0;
        text = " error: oaException " + std::to_string(error.getId()) + ": " + error.getText() +
               " (last OS error: " + std::to_string(error.getLastOSError()) + ")";
    } catch (const oaCommon::IException& error) {
        kind = 1;
        text = " error: oaCommon::IException " + std::to_string(error.getId()) + ": " + error.getText();
    } catch (const tov::Exception& error) {
        const bool isWarning = error.level < tov::Exception::kError;
        severity = isWarning ? MessageSink::k_Warning : MessageSink::k_Error;
        kind = isWarning ? 2 : 3;
        text = (isWarning ? " warning: " : " error: ") + ("tovkern::Exception " + error.message.UTF8());
    } catch (const std::exception& error) {
        kind = 4;
        text = std::string(" error: ") + error.what();
    } catch (...) {
        text = " error: unexpected unknown exception type";
    }
}

void ReportException(HandlerSite& site) {
    const CaughtException caught;
    const std::string message = site.operation + caught.text;
    if (MessageSink* sink = GetMessageSink())
        sink->Report(message, caught.severity, site.file, site.line, &site.flags[caught.kind]);
    else  // nobody has called Translate yet
        HvxDebug(0, L"%s\n", AString(message, i18n::kUTF8));
}

bool ReportError(HandlerSite& site, const AString& message) {
    return Guarded(site, false, [&]() -> bool { throw tov::Exception{message, tov::Exception::kError}; });
}

void Warn_F(HandlerSite& site, const AString& text) {
    // The default level is kWarning, so this arrives with kind 2, while the kError in ReportError
    // gives kind 3.
    Guarded(site, false, [&]() -> bool { throw tov::Exception{text}; });
}

}  // namespace ponx
