#include "com/host/library.h"

#include <cstdlib>
#include <thread>

#include <gtest/gtest.h>
#include <sys/resource.h>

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

// The system would end the process where it finds no memory for what a thread keeps for itself.
TEST(ComLibrary, AnswersThreadsThatHaveNoMemory) {
#ifdef KT_SANITIZE
    GTEST_SKIP() << "sanitizers end the process themselves";
#endif
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto callWithoutMemory = [] {
        const ComLibrary library("libktrouter.so");
        const ComPtr<IKTRouterFactory> factory = library.Create<ktclass::RouterFactory>();
        std::thread([&] {
            constexpr rlimit kNothing{};
            setrlimit(RLIMIT_AS, &kNothing);
            for (size_t size = 1 << 20; size > 0; size /= 2)
                for (const void* volatile taken = &size; taken;)
                    taken = std::malloc(size);
            IKTRouter* router = nullptr;
            std::_Exit(factory->CreateRouter(u"city.rs", &router) == E_FAIL ? EXIT_SUCCESS : EXIT_FAILURE);
        }).join();
    };
    EXPECT_EXIT(callWithoutMemory(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}

}  // namespace
