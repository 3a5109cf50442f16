#include "Pontis.h"

#include <filesystem>
#include <system_error>

#include "Database.h"
#include "HandlerSet.h"
#include "openaccess/oaStartUp.h"
#include "plinth/FileSystem.h"

namespace ponx {

namespace {

Pontis sPontis;
bool sOAInitialized = false;

constexpr char k_File[] = "products/translators/Pontis/source/Pontis";
constinit HandlerSite k_Translate{"Pontis::Translate", k_File, 500};
constinit HandlerSite k_ProbeDaemon{"Pontis::InitOA", k_File, 416};
constinit HandlerSite k_InitOA{"Pontis::InitOA", k_File, 460};

// Changes the working directory until the end of the scope.
class WorkingDirectory {
public:
    explicit WorkingDirectory(const files::Path& directory) : m_Previous(std::filesystem::current_path(m_Error)) {
        const std::string& text = directory.GetText();
        if (!m_Error) std::filesystem::current_path(std::u8string(text.begin(), text.end()), m_Error);
    }
    ~WorkingDirectory() {
        if (!m_Previous.empty()) std::filesystem::current_path(m_Previous, m_Error);
    }
    WorkingDirectory(const WorkingDirectory&) = delete;
    WorkingDirectory& operator=(const WorkingDirectory&) = delete;

private:
    std::error_code m_Error;
    std::filesystem::path m_Previous;
};

// Starts the daemon that locks files for all processes of this machine, unless it is running already. Its program lies
// beside the host. Without that program this doesn't even look for the daemon: finding out the machine's own name can
// take many seconds.
bool EnsureLockDaemon() {
    constexpr char k_Program[] = "oaFSLockD.exe";
    constexpr int k_Port = 16725;
    if (files::Exists(k_Program) &&
        !OpenAccess_4::oaClientSocket().connect(OpenAccess_4::oaSocket::getHostName(), k_Port))
        OpenAccess_4::oaStartDaemon(k_Program);
    return true;
}

}  // namespace

MessageSink* GetMessageSink() { return sPontis.GetSink(); }

bool Pontis::Translate(tovkern::IDatabase* host, const AString& path, MessageSink* sink) {
    if (!sink) return false;
    mSink = sink;
    if (!host) return ReportError(k_Translate, L"There is no database of the host to translate into.");
    return Guarded(k_Translate, false, [&] {
        InitOA();  // if this fails, opening the database fails too
        Database database(host, path);
        const bool isOpen = database.Open(kRead);
        database.Close();
        return isOpen;
    });
}

bool Pontis::InitOA() {
    if (sOAInitialized) return true;
    const files::Path program = files::GetProgramPath();
    return Guarded(k_InitOA, false, [&] {
        if (!files::Exists(program)) return false;
        {
            const WorkingDirectory besideProgram(program.GetFolder());
            Guarded(k_ProbeDaemon, false, EnsureLockDaemon);
        }
        OpenAccess_4::oaDesignInit();  // defines the schema too
        return sOAInitialized = true;
    });
}

}  // namespace ponx

IPontis* DllGetPontisInterface() { return &ponx::sPontis; }
