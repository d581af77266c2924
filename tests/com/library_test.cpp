#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>
#include <string_view>
#include <thread>

#include <gtest/gtest.h>

#include "com/com_route.h"

namespace {

/// Opens a dataset in both forms, and finds a route in each. A condition of one compares two texts.
class Trip final : public ComRoute {
public:
    bool IsFound() {
        constexpr std::string_view kCondition = "CLASS = &quot;0&quot;";
        std::string dataset = folder_.Read("city.rs");
        folder_.Write("city.rs",
                      dataset.replace(dataset.find(kCondition), kCondition.size(), "NAME &gt; NAME"));
        return std::ranges::all_of(std::array{"city.rs", "city.rni"}, [this](const char* file) {
            Open(file);
            return Solve(MakeStops({{1.5, 0}, {0.5, 2}})).Get() != nullptr;
        });
    }

private:
    void TestBody() override {}
};

TEST(ComLibrary, WorksWhileTheProcessEnds) {
    // In a process of its own, which has not used the component before.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto endWhileSearching = [] {
        // What the first trip leaves to be taken down is gone when this is called.
        std::atexit([] {
            const auto travel = [] {
                if (!Trip().IsFound()) std::_Exit(EXIT_FAILURE);
            };
            travel();
            std::thread(travel).join();
        });
        const bool isFound = Trip().IsFound();
        std::exit(isFound ? EXIT_SUCCESS : EXIT_FAILURE);
    };
    EXPECT_EXIT(endWhileSearching(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

}  // namespace
