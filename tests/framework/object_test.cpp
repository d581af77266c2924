/*
 * Checks counted pointers, a cache of spare objects, the description of exceptions by code, source
 * and message, and a publisher with its subscribers. The pointer tests copy and release small
 * objects and then read the count. The others compare with a table of expected results, or with a
 * log that listeners append to, so the order of steps within a test matters.
 */
#include <memory>
#include <new>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

#include "framework/object/counted.h"
#include "framework/object/error.h"
#include "framework/util/connect_source.h"
#include "framework/util/ref_count_cache.h"

namespace {

struct Node {
    CMyUnkPtr<Node> next;
    int value = 0;
};

// The source of the assignment lies inside the node that p gives up. The new reference must be
// taken before the old one goes, or p->next would perish with its node in mid-assignment.
// Afterwards p and second hold the second node, hence 2.
TEST(CountedReference, AssigningFromTheObjectItReleases) {
    CMyUnkPtr<Node> p = MakeCounted<Node>();
    p->next = MakeCounted<Node>();
    const CMyUnkPtr<Node> second = p->next;
    p = p->next;
    EXPECT_EQ(p, second);
    EXPECT_EQ(p.GetCounter()->GetRefCount(), 2);
}

TEST(CountedReference, APartKeepsTheWhole) {
    CMyUnkPtr<Node> whole = MakeCounted<Node>();
    whole->value = 7;
    // Shares the counter of whole but points at its value, so the whole node lives until part
    // goes.
    const CMyUnkPtr<int> part(whole.GetCounter(), &whole->value);
    whole.Release();
    EXPECT_FALSE(whole);
    EXPECT_EQ(*part, 7);
    EXPECT_EQ(part.GetCounter()->GetRefCount(), 1);
}

TEST(CountedReference, ThreadsMayShareObjectsMadeForIt) {
    const std::shared_ptr<int> alive = std::make_shared<int>();
    struct Shared {
        std::shared_ptr<int> token;
    };
    CMyUnkPtr<Shared> object = MakeMtCounted<Shared>(Shared{alive});
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([copy = object] {
            for (int j = 0; j < 10'000; ++j)
                static_cast<void>(CMyUnkPtr<Shared>(copy));
        });
    // Gives up the test's own reference while threads may still run, so the last release can fall
    // to one of them. A lost decrement among the 4 x 10,000 copies would keep the token, and
    // use_count would stay at 2.
    object.Release();
    for (std::thread& thread : threads)
        thread.join();
    threads.clear();
    EXPECT_EQ(alive.use_count(), 1);
}

TEST(RefCountCache, HandsOutWhatNobodyElseHolds) {
    CRefCountCache<Node> cache(2);
    CMyUnkPtr<Node> first = MakeCounted<Node>(), second = MakeCounted<Node>(), third = MakeCounted<Node>();
    for (const CMyUnkPtr<Node>& node : {first, second, third})
        cache.Add(node);
    EXPECT_FALSE(cache.TakeSpare());
    third.Release();
    EXPECT_FALSE(cache.TakeSpare()) << "the third was one too many";
    // A bare pointer, since another counted one would keep the node in use.
    const Node* expected = second.Get();
    second.Release();
    const CMyUnkPtr<Node> spare = cache.TakeSpare();
    EXPECT_EQ(spare.Get(), expected);
    EXPECT_FALSE(cache.TakeSpare()) << "it is in use again";
}

TEST(Failure, DescribesEveryKindOfFailure) {
    const struct {
        std::shared_ptr<std::exception> caught;
        int32_t code;
        std::u16string source;
    } cases[] = {
        {std::make_shared<CXJExceptionEx>(u"net.rs", u"Rule must be only one.", -19), -19, u"net.rs"},
        {std::make_shared<CMemoryException>(), -3, u""},
        {std::make_shared<std::bad_alloc>(), -3, u""},
        {std::make_shared<CNotSupportedException>(), -5, u""},
        {std::make_shared<CFileException>(CFileException::fileNotFound, 2, u"C:\\a"), -14, u"C:\\a"},
        {std::make_shared<CFileException>(CFileException::badPath, 3, u"C:\\a"), -14, u"C:\\a"},
        {std::make_shared<CFileException>(CFileException::diskFull), -15, u""},
        {std::make_shared<CFileException>(CFileException::endOfFile), -7, u""},
        {std::make_shared<CFileException>(CFileException::none, 0, u"C:\\a"), -11, u"C:\\a"},
        {std::make_shared<CArchiveException>(CArchiveException::endOfFile), -7, u""},
        {std::make_shared<CArchiveException>(CArchiveException::badIndex), -10, u""},
        {std::make_shared<CResourceException>(), -12, u""},
        {std::make_shared<CUserException>(), -13, u""},
        {std::make_shared<CInternetException>(), -17, u""},
        {std::make_shared<CException>(), -1, u""},
    };
    for (const auto& [caught, code, source] : cases) {
        const CXJExceptionI failure = DescribeException(*caught);
        EXPECT_EQ(failure.code, code);
        EXPECT_EQ(failure.source, source) << code;
    }
}

TEST(Failure, CutsTextsBetweenCharacters) {
    const std::u16string full(256, u'a');
    // The last character takes two UTF-16 units, which makes 257. A cut at 256 would leave half of
    // it, so the message ends at 255.
    const std::u16string pairOnTheLimit = std::u16string(255, u'a') + u"𝄞";
    EXPECT_EQ(CXJExceptionI(0, {}, full + u"b").message, full);
    EXPECT_EQ(CXJExceptionI(0, {}, pairOnTheLimit).message, std::u16string(255, u'a'));
}

struct Listener {
    std::vector<int>& heard;
    int name;
};

TEST(ConnectSource, TellsEachSubscriberOnceWhateverHappensMeanwhile) {
    std::vector<int> heard;
    Listener one{heard, 1}, two{heard, 2}, three{heard, 3}, four{heard, 4};
    CConnectSource<Listener> source;
    CConnectSink<Listener> first(&one), third(&three), last(&four);
    auto second = std::make_unique<CConnectSink<Listener>>(&two);
    source.AddSink(first);
    source.AddSink(*second);
    source.AddSink(third);

    const auto hear = [](Listener& listener) { listener.heard.push_back(listener.name); };
    // Listener 1 destroys the second sink before its turn, so 2 is missing. Listener 3 adds the
    // last sink, which is still reached in the same round. The nested Notify from 4 adds nothing
    // to the log.
    source.Notify([&](Listener& listener) {
        hear(listener);
        if (listener.name == 1) second.reset();
        if (listener.name == 3) source.AddSink(last);
        if (listener.name == 4) source.Notify(hear);
    });
    EXPECT_EQ(heard, (std::vector{1, 3, 4}));

    // The exception must not leave the source stuck in a round: the Notify at the end still has to
    // reach its listeners.
    EXPECT_THROW(source.Notify([](Listener&) { throw CException(); }), CException);
    heard.clear();
    // Adding first to another source takes it from the old one. The temporary source dies at the
    // end of the statement, so first is left with none, and 3 and 4 remain.
    CConnectSource<Listener>().AddSink(first);
    EXPECT_FALSE(first.IsConnected()) << "its new source has gone";
    source.Notify(hear);
    EXPECT_EQ(heard, (std::vector{3, 4}));
}

}  // namespace
