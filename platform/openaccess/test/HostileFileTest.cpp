#include <bit>
#include <cstring>
#include <random>

#include "Fixture.h"
#include "scratch/FailingAllocations.h"

namespace OpenAccess_4 {

namespace {

constexpr std::size_t k_HeaderSize = 24;

// Puts the right checksum into the header.
void Seal(std::string& file) {
    if (file.size() < k_HeaderSize) return;
    std::uint64_t sum = file.size() - k_HeaderSize;
    for (std::size_t at = k_HeaderSize; at < file.size(); at += 8) {
        std::uint64_t word = 0;
        std::memcpy(&word, file.data() + at, std::min<std::size_t>(8, file.size() - at));
        sum = std::rotl((sum ^ word) * 0x9E3779B97F4A7C15u, 29);
    }
    std::memcpy(file.data() + 16, &sum, sizeof sum);
}

class HostileFileTest : public OpenAccessTest {
protected:
    HostileFileTest() {
        m_Lib = oaLib::create("0_lib", m_Directory + "/lib");
        oaTech* tech = oaTech::create(m_Lib);
        FillSample(tech);
        tech->save();
        tech->close();
        oaDesign* design = oaDesign::create("0_lib", "a", "v");
        FillSample(design);
        design->save();
        design->close();
    }

    // The error of opening, reading and closing the design; 0: none.
    static unsigned OpenDesign() {
        return GetError([] {
            oaDesign* design = oaDesign::open("0_lib", "a", "v", 'r');
            if (design->getTopBlock()) GetError([&] { Dump(design); });
            design->close();
        });
    }
    unsigned OpenTech() const {
        return GetError([&] {
            oaTech* tech = oaTech::open(m_Lib, 'r');
            Dump(tech);
            tech->close();
        });
    }

    oaLib* m_Lib;
    const std::string m_DesignPath = m_Directory + "/lib/a/v/layout.oa", m_TechPath = m_Directory + "/lib/tech.db";
};

}  // namespace

TEST_F(HostileFileTest, EveryMutationOpensOrIsRefused) {
    std::mt19937 random(1);
    const auto below = [&](std::size_t end) { return random() % end; };
    // A number in a file must never decide how much memory is asked for.
    const auto openSparingly = [](const std::function<unsigned()>& open) {
        const FailingAllocations failing([](std::size_t size) { return size > 1 << 20; });
        return open();
    };
    const auto check = [&](const std::string& path, int rounds, const std::function<unsigned()>& open) {
        const std::string whole = GetContent(path);
        int opened = 0;
        for (int round = 0; round < rounds; ++round) {
            std::string file = whole;
            for (std::size_t changes = 1 + below(3); changes; --changes) {
                const std::size_t at = k_HeaderSize + below(file.size() - k_HeaderSize - 4);
                switch (below(8)) {
                    case 0: file.resize(std::max(at, k_HeaderSize + 5)); break;
                    case 1:
                    case 2: std::memset(file.data() + at, 0xFF, 4); break;
                    default: file[at] = static_cast<char>(below(2) ? below(256) : below(8));
                }
            }
            Seal(file);
            SetContent(path, file);
            const unsigned error = openSparingly(open);
            ASSERT_TRUE(error == 0 || error == IdOf(oaError::damaged)) << "round " << round << ": error " << error;
            opened += !error;
        }
        EXPECT_GT(opened, rounds / 100);  // otherwise Seal is wrong, and only checksums were tested
        EXPECT_LT(opened, rounds);
    };
    check(m_DesignPath, 18000, OpenDesign);
    check(m_TechPath, 2000, [&] { return OpenTech(); });
}

TEST_F(HostileFileTest, DamagedFilesAreRefusedBeforeTheirContentIsRead) {
    const std::string whole = GetContent(m_DesignPath);
    const std::vector<std::pair<const char*, std::function<void(std::string&)>>> cases = {
        {"one bit of the content", [](std::string& file) { file[file.size() / 2] ^= 1; }},
        {"a newer version", [](std::string& file) { file[8] = 2; }},
        {"another kind of database", [&](std::string& file) { file = GetContent(m_TechPath); }},
        {"an end too early", [](std::string& file) { file.resize(file.size() - 1); }},
        {"a byte too many", [](std::string& file) { file += '\0', Seal(file); }},
        {"half a header", [](std::string& file) { file.resize(10); }},
        {"nothing", [](std::string& file) { file.clear(); }},
    };
    for (const auto& [what, change] : cases) {
        std::string file = whole;
        change(file);
        SetContent(m_DesignPath, file);
        EXPECT_EQ(OpenDesign(), IdOf(oaError::damaged)) << what;
        EXPECT_EQ(oaDesign::find("0_lib", "a", "v"), nullptr) << what;
    }
    SetContent(m_DesignPath, whole);
    EXPECT_EQ(OpenDesign(), 0u);

    std::string header = GetContent(m_TechPath).substr(0, k_HeaderSize);
    Seal(header);
    SetContent(m_TechPath, header);
    EXPECT_EQ(OpenTech(), IdOf(oaError::damaged)) << "no content at all";
}

}  // namespace OpenAccess_4
