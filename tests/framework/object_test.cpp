#include <gtest/gtest.h>

#include "framework/object/counted.h"
#include "framework/object/error.h"

namespace {

struct Node {
    CMyUnkPtr<Node> next;
};

TEST(CountedReference, AssigningFromTheObjectItReleases) {
    CMyUnkPtr<Node> p = MakeCounted<Node>();
    p->next = MakeCounted<Node>();
    const CMyUnkPtr<Node> second = p->next;
    p = p->next;
    EXPECT_EQ(p, second);
    EXPECT_EQ(p.GetCounter()->GetRefCount(), 2);
}

}  // namespace
