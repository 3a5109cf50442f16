#include <arpa/inet.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <random>
#include <thread>

#include "Fixture.h"

// Libraries that several processes use, and processes that are killed while they write.

namespace OpenAccess_4 {

namespace {

// Runs `action` in a child process. The child ends by _exit, so that it runs none of the destructors and exit handlers
// of this process.
template <class F>
pid_t StartChild(F action) {
    const pid_t child = fork();
    if (child) return child;
    try {
        action();
        _exit(0);
    } catch (...) {
        _exit(1);
    }
}
bool Succeeds(pid_t child) {
    int status = 0;
    return waitpid(child, &status, 0) == child && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

// Lets this process wait until a child has reached some point.
class Signal {
public:
    Signal() { EXPECT_EQ(pipe(m_Ends), 0); }
    ~Signal() { close(m_Ends[0]), close(m_Ends[1]); }
    void Send() const { EXPECT_EQ(write(m_Ends[1], "x", 1), 1); }
    void Wait() const {
        char byte;
        EXPECT_EQ(read(m_Ends[0], &byte, 1), 1);
    }

private:
    int m_Ends[2];
};

void Kill(pid_t child) {
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

}  // namespace

TEST_F(OpenAccessTest, DefinitionsTravelInFiles) {
    ASSERT_TRUE(Succeeds(StartChild([&] {
        oaLib::create("0_lib", m_Directory + "/lib");
        oaDesign* design = oaDesign::create("0_lib", "a", "v");
        oaBlock* block = oaBlock::create(design, 1000, 0);
        oaNet* net = oaNet::create(block, "set");
        oaNet::create(block, "unset");
        oaAppDef::getInt("travelled", oaKind::net, 5, true)->setInt(net, 6);
        oaAppDef::getInt("known", oaKind::net, 7, true)->setInt(net, 8);
        oaAppDef::getString("wanderer", oaAppObjectDef::get("typeNew"), "far", true)
            ->setString(oaAppObject::create(oaAppObjectDef::get("typeNew"), design), "near");
        design->save();
    })));

    const oaAppDef* known = oaAppDef::getInt("known", oaKind::net, 1, true);
    EXPECT_EQ(oaAppDef::find("travelled", oaKind::net, oaType::intDef), nullptr);

    oaLib::open("0_lib", m_Directory + "/lib");
    oaDesign* design = oaDesign::open("0_lib", "a", "v", 'r');
    const oaAppDef* travelled = oaAppDef::find("travelled", oaKind::net, oaType::intDef);
    ASSERT_TRUE(travelled);
    const oaAppObjectDef* type = oaAppObjectDef::get("typeNew");
    const oaAppDef* wanderer = oaAppDef::find("wanderer", type, oaType::stringDef);
    ASSERT_TRUE(wanderer);
    EXPECT_EQ(wanderer->getString(design->getAppObjects(type).at(0)), "near");

    std::vector<int> values;
    for (const oaNet* net : design->getTopBlock()->getNets()) {
        values.push_back(travelled->getInt(net));
        values.push_back(known->getInt(net));
    }
    EXPECT_EQ(values, (std::vector{6, 8, 5, 7}));
    EXPECT_EQ(travelled->getIntDefault(), 5);
    EXPECT_EQ(known->getIntDefault(), 1);
}

TEST_F(OpenAccessTest, TheWriteLockEndsWithItsProcess) {
    const std::string path = m_Directory + "/lib";
    const Signal ready;
    const pid_t child = StartChild([&] {
        oaLib::create("0_lib", path);
        oaDesign::create("0_lib", "a", "v")->save();
        ready.Send();
        pause();
    });
    ready.Wait();

    oaLib* lib = oaLib::open("0_lib", path);
    const auto write = [] { oaDesign::open("0_lib", "a", "v", 'a')->close(); };
    EXPECT_EQ(GetError(write), IdOf(oaError::locked));
    EXPECT_FALSE(lib->getAccess('a'));
    EXPECT_TRUE(lib->getAccess('r'));
    oaDesign::open("0_lib", "a", "v", 'r')->close();

    Kill(child);
    EXPECT_EQ(GetError(write), 0u);

    // In one process too, a library that is open under two names can be written under only one of them.
    oaLib* again = oaLib::open("1_lib", path);
    EXPECT_FALSE(again->getAccess('a'));
    lib->close();
    EXPECT_TRUE(again->getAccess('a'));
}

TEST_F(OpenAccessTest, ProcessesThatMakeOneFileTakeTurns) {
    const auto countSuccesses = [](const std::function<void(std::size_t)>& action) {
        std::vector<pid_t> children;
        for (std::size_t i = 0; i < 4; ++i) children.push_back(StartChild([&] { action(i); }));
        return std::count_if(children.begin(), children.end(), Succeeds);
    };
    const std::string path = m_Directory + "/layout.def";
    for (int round = 0; round < 10; ++round) {
        EXPECT_EQ(
            countSuccesses([&](std::size_t) { oaLib::create("0_lib", m_Directory + "/" + std::to_string(round)); }), 1);
        EXPECT_EQ(countSuccesses([&](std::size_t i) {
                      oaLibDefList list(path);
                      list.members.assign(300 * (i + 1), {"lib", std::string(10 * i + 1, 'a')});
                      list.save();
                  }),
                  4);
        const auto list = oaLibDefList::get(path);
        ASSERT_TRUE(list);
        EXPECT_EQ(list->members.size(), 300 * (list->members.at(0).path.size() / 10 + 1));
        EXPECT_EQ(list->members.back().path, list->members.front().path);
    }
}

TEST_F(OpenAccessTest, AKilledSaveLeavesAWholeDesign) {
    const oaAppDef* round = oaAppDef::getInt("round", oaKind::net, -1, true);
    oaLib::create("0_lib", m_Directory + "/lib")->close();
    std::mt19937 random(1);
    for (int kills = 0; kills < 50; ++kills) {
        const Signal saved;
        const pid_t child = StartChild([&] {
            oaLib::open("0_lib", m_Directory + "/lib");
            const bool exists = oaDesign::exists("0_lib", "a", "v");
            oaDesign* design = exists ? oaDesign::open("0_lib", "a", "v", 'a') : oaDesign::create("0_lib", "a", "v");
            oaBlock* block = exists ? design->getTopBlock() : oaBlock::create(design, 1000, 0);
            for (int i = static_cast<int>(block->getNets().getCount()) + 1;; ++i) {
                oaNet::create(block, std::string(static_cast<std::size_t>(i) * 50, 'n'));
                for (oaNet* net : block->getNets()) round->setInt(net, i);
                design->save();
                saved.Send();
            }
        });
        saved.Wait();
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 5000));
        Kill(child);

        oaLib* lib = oaLib::open("0_lib", m_Directory + "/lib");
        const oaDesign* design = oaDesign::open("0_lib", "a", "v", 'r');
        const auto nets = design->getTopBlock()->getNets();
        ASSERT_GT(nets.getCount(), static_cast<std::size_t>(kills));
        for (const oaNet* net : nets) ASSERT_EQ(round->getInt(net), static_cast<int>(nets.getCount()));
        lib->close();
    }
}

TEST_F(OpenAccessTest, FindsAndStartsTheDaemon) {
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(listener, 1), 0);
    ASSERT_EQ(getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size), 0);
    const int port = ntohs(address.sin_port);
    EXPECT_NE(oaClientSocket().connect("127.0.0.1", port), 0);
    close(listener);
    EXPECT_EQ(oaClientSocket().connect("127.0.0.1", port), 0);
    EXPECT_EQ(oaClientSocket().connect("no such host", port), 0);
    EXPECT_FALSE(oaSocket::getHostName().empty());

    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(m_Directory);
    oaStartDaemon("oaFSLockD.exe");  // does nothing, since there is no such program yet
    SetContent("oaFSLockD.exe", "#!/bin/sh\necho started > started.tmp && mv started.tmp started\n");
    EXPECT_EQ(GetError([] { oaStartDaemon("oaFSLockD.exe"); }), IdOf(oaError::file));
    std::filesystem::permissions("oaFSLockD.exe", std::filesystem::perms::owner_all);
    oaStartDaemon("oaFSLockD.exe");
    for (int i = 0; i < 1000 && !std::filesystem::exists("started"); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(GetContent("started"), "started\n");
    std::filesystem::current_path(before);
}

}  // namespace OpenAccess_4
