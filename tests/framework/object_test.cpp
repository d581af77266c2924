#include <gtest/gtest.h>

#include "framework/object/counted.h"
#include "framework/object/error.h"
#include "framework/text/my_string.h"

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

TEST(String, AssigningItsOwnTail) {
    CMyString s(u"abcdef");
    const CMyString shared = s;
    s.Assign(s.c_str() + 3);
    EXPECT_EQ(s, u"def");
    EXPECT_EQ(shared, u"abcdef");
}

}  // namespace
