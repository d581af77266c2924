/*
 * Checks how the progress of nested operations is mapped onto one visible scale. Recorder plays
 * the display: its indicators write range, positions and text into Shown, which the tests read.
 * The fixture attaches a collection to it and drives time through ticks, since small forward steps
 * are held back for a while. Parts are then created, moved and dropped, and the last recorded
 * position tells how they add up.
 */
#include "framework/object/progress.h"

#include <array>
#include <limits>
#include <vector>

#include <gtest/gtest.h>

#include "framework/object/ui_context.h"
#include "platform/clock.h"

namespace {

uint32_t ticks = 0;

/// Records what an indicator shows.
struct Shown {
    uint32_t high = 0;
    std::vector<uint32_t> positions;
    std::u16string text;
};

class Recorder final : public XJ::CProgressCollI {
public:
    explicit Recorder(Shown& shown) : shown_(shown) {}
    std::unique_ptr<XJ::CProgressIndI> CreateIndicator(std::u16string_view, uint32_t low,
                                                       uint32_t high) override {
        auto indicator = std::make_unique<Indicator>(shown_);
        indicator->SetRange(low, high);
        return indicator;
    }

private:
    class Indicator final : public XJ::CProgressIndI {
    public:
        explicit Indicator(Shown& shown) : shown_(shown) {}

    private:
        void OnRange() override { shown_.high = GetHigh(); }
        void OnPos() override { shown_.positions.push_back(GetPos()); }
        void OnText() override { shown_.text = GetText(); }
        Shown& shown_;
    };
    Shown& shown_;
};

class Progress : public testing::Test {
protected:
    void SetUp() override {
        ticks = 0;
        platform::SetTickSource([] { return ticks; });
        ASSERT_TRUE(whole_.AttachToCollection(recorder_));
    }
    void TearDown() override { platform::SetTickSource(nullptr); }

    // The order matters: recorder_ refers to shown_, and whole_ is attached to recorder_.
    // Destruction runs the other way round.
    Shown shown_;
    Recorder recorder_{shown_};
    COneProgressCollIm whole_;
};

constexpr std::array<uint32_t, 3> kWeights{100, 100, 100};

TEST_F(Progress, PartsMoveTheirShareOfTheWhole) {
    ASSERT_TRUE(whole_.SetParts(kWeights));
    EXPECT_EQ(shown_.high, 299u);
    auto second = whole_.CreatePartIndicator(1, u"second", 0, 100);
    ticks += 300;
    // Half of the second part: the 100 before it plus 50 make 150 of 300, shown as 149 on a scale
    // that ends at 299.
    second->SetPos(50);
    EXPECT_EQ(shown_.positions.back(), 149u);
    EXPECT_EQ(shown_.text, u"second");
    EXPECT_EQ(whole_.CreatePartIndicator(1, {}, 0, 1), nullptr) << "the part is in use";
    second.reset();
    const auto inner = whole_.CreateSubCollection(1, u"inner");
    ASSERT_NE(inner, nullptr);
    // The inner parts halve the outer second part, so the end of the later half is the end of that
    // part, 199.
    ASSERT_TRUE(inner->SetParts(std::array<uint32_t, 2>{1, 1}));
    const auto half = inner->CreatePartIndicator(1, {}, 0, 10);
    half->SetPos(10);
    EXPECT_EQ(shown_.positions.back(), 199u);
}

TEST_F(Progress, ReportsForwardStepsOnlyOnceInAWhile) {
    const auto part = whole_.CreatePartIndicator(0, {}, 0, 1000);
    shown_.positions.clear();
    for (uint32_t position = 1; position < 900; ++position, ++ticks)
        part->SetPos(position);
    // The clock gains one tick per step, so the 899 steps take 899 ticks, and just two of them get
    // through.
    EXPECT_EQ(shown_.positions.size(), 2u);
    part->SetPos(1);
    part->SetPos(1000);
    EXPECT_EQ(shown_.positions.size(), 4u) << "going back and the end show at once";
    EXPECT_EQ(shown_.positions.back(), 100u);
}

TEST_F(Progress, RefusedWeightsLeaveOnePart) {
    // A weight of zero is refused, and the attempt still uses up the one chance to set parts.
    EXPECT_FALSE(whole_.SetParts(std::array<uint32_t, 2>{5, 0}));
    EXPECT_FALSE(whole_.SetParts(kWeights)) << "parts are set once";
    EXPECT_EQ(whole_.GetPartCount(), 1u);
    COneProgressCollIm other;
    // The sum 4,294,967,295 + 1 does not fit into 32 bits.
    EXPECT_FALSE(other.SetParts(std::array{std::numeric_limits<uint32_t>::max(), 1u}));
}

TEST_F(Progress, AnIndicatorMayOutliveItsCollection) {
    auto part = whole_.CreatePartIndicator(0, {}, 0, 10);
    whole_.Done();
    shown_.positions.clear();
    part->SetPos(10);
    EXPECT_TRUE(shown_.positions.empty());
}

TEST_F(Progress, NewPartsForgetTheIndicatorOfTheOldOne) {
    auto old = whole_.CreatePartIndicator(0, {}, 0, 10);
    ASSERT_TRUE(whole_.SetParts(kWeights));
    const auto first = whole_.CreatePartIndicator(0, {}, 0, 10);
    ASSERT_NE(first, nullptr);
    shown_.positions.clear();
    old->SetPos(10);
    EXPECT_TRUE(shown_.positions.empty());
    // Dropping the old indicator must not free part 0, which now belongs to first.
    old.reset();
    EXPECT_EQ(whole_.CreatePartIndicator(0, {}, 0, 10), nullptr) << "the new part is still in use";
}

TEST_F(Progress, StepsOfAnOperationShareTheCallersProgress) {
    class Context final : public CW32UICntxNull {
    public:
        explicit Context(XJ::CProgressCollI& progress) : progress_(progress) {}
        XJ::CProgressCollI& GetProgressColl() override { return progress_; }

    private:
        XJ::CProgressCollI& progress_;
    };
    Context outer(recorder_);
    CUIMultipartPacketType legs(outer);
    ASSERT_TRUE(legs.Start(kWeights));
    // The indicator is a temporary, gone before NextPart is called. After the third part NextPart
    // stays where it is, so the fourth round ends at 299 again.
    for (const uint32_t end : {99u, 199u, 299u, 299u}) {
        legs.GetProgressColl().CreateIndicator({}, 0, 10)->SetPos(10);
        EXPECT_EQ(shown_.positions.back(), end);
        legs.NextPart();
    }
    EXPECT_FALSE(outer.EndBusy());
}

}  // namespace
