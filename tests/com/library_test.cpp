#include <cstdlib>
#include <thread>

#include <gtest/gtest.h>

#include "com/com_route.h"

namespace {

/// Opens a dataset in both forms, and finds a route.
class Trip final : public ComRoute {
public:
    bool IsFound() {
        Open("city.rni");
        return Solve(MakeStops({{1.5, 0}, {0.5, 2}})).Get();
    }

private:
    void TestBody() override {}
};

TEST(ComLibrary, WorksForThreadsWhileTheProcessEnds) {
    // In a process of its own, which has not used the component before.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto endWhileSearching = [] {
        // What the first trip leaves to be taken down is gone when this is called.
        std::atexit([] {
            std::thread([] {
                if (!Trip().IsFound()) std::_Exit(EXIT_FAILURE);
            }).join();
        });
        const bool isFound = Trip().IsFound();
        std::exit(isFound ? EXIT_SUCCESS : EXIT_FAILURE);
    };
    EXPECT_EXIT(endWhileSearching(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

}  // namespace
