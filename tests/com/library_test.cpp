#include "com/host/library.h"

#include <cstdlib>
#include <thread>

#include <gtest/gtest.h>

#include "network/writer/dataset_writer.h"
#include "support/temporary_folder.h"

namespace {

TEST(ComLibrary, LeavesTheProcessAfterTheThreadsThatUsedIt) {
    // In a process of its own: the main thread of this one may have used the component before.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto loadAndClose = [] {
        {
            const TemporaryFolder folder;
            writer::WriteDataset(folder.Native(),
                                 {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
            const ComLibrary library("libktrouter.so");
            std::thread([&] {
                ComPtr<IKTRouter> router;
                library.Create<ktclass::RouterFactory>()->CreateRouter(folder.Path("city.rs").c_str(),
                                                                       router.Put());
            }).join();
        }
        std::exit(dlopen("libktrouter.so", RTLD_NOW | RTLD_NOLOAD) ? EXIT_FAILURE : EXIT_SUCCESS);
    };
    EXPECT_EXIT(loadAndClose(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

}  // namespace
