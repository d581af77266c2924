/*
 * Gives tests a router to drive through its COM interfaces: ComRoute writes a small street network
 * to a temporary folder, loads the library and opens the dataset. From there a test turns places
 * on a grid into flags, flags into stops and stops into directions, whose texts GetTexts reads.
 * Flags come from the router that is open at that moment, so the router meant for a search has to
 * be open before its stops are made. A Sink handed to Solve gets control during the search, to run
 * code there or to end it.
 */
#pragma once

#include <functional>

#include <gtest/gtest.h>

#include "com/host/library.h"
#include "network/writer/dataset_writer.h"
#include "platform/utf8.h"
#include "support/temporary_folder.h"

/// Null when a router has no attribute of that name.
inline ComPtr<IKTNetAttribute> FindAttribute(IKTRouter& router, std::u16string_view name) {
    ComPtr<IKTNetAttributesCollection> attributes;
    EXPECT_EQ(router.get_NetAttributes(attributes.Put()), S_OK);
    // Stays 0 if the count cannot be read, so the result is then null as well.
    int32_t count = 0;
    attributes->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
        ComPtr<IKTNetAttribute> attribute;
        EXPECT_EQ(attributes->get_Item(i, attribute.Put()), S_OK);
        Bstr found;
        attribute->get_Name(found.Put());
        if (found.View() == name) return attribute;
    }
    return {};
}

/// What the items of a route tell.
inline std::vector<std::string> GetTexts(IKTDirections& directions) {
    std::vector<std::string> texts;
    int32_t count = 0;
    EXPECT_EQ(directions.get_Count(&count), S_OK);
    for (int32_t i = 0; i < count; ++i) {
        ComPtr<IKTDirItem> item;
        EXPECT_EQ(directions.get_Item(i, item.Put()), S_OK);
        Bstr text;
        EXPECT_EQ(item->get_Text(text.Put()), S_OK);
        texts.push_back(platform::ToUtf8(text.View()));
    }
    return texts;
}

/// The network of nine junctions behind the component, as a host loads it.
class ComRoute : public testing::Test {
protected:
    ComRoute() {
        // The files have to lie in the folder before Open names one of them.
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        Open("city.rs");
    }

    void Open(std::string_view file) {
        // ASSERT_EQ needs a function that returns void, which a constructor is not. It leaves only
        // Open, not the caller.
        ASSERT_EQ(library_.Create<ktclass::RouterFactory>()->CreateRouter(folder_.Path(file).c_str(),
                                                                          router_.Put()),
                  S_OK);
    }

    /// In steps of the grid from its lower left corner.
    ComPtr<IKTFlag> PutFlag(double column, double row) {
        // Column 1.5 and row 1, for example, give X 10.01171875 and Y 50.0078125.
        const ComPtr<IKTRouterPoint> point = library_.Create<ktclass::Point>();
        point->put_X(10 + column / 128);
        point->put_Y(50 + row / 128);
        ComPtr<IKTFlagCreator> creator;
        EXPECT_EQ(router_->get_FlagCreator(creator.Put()), S_OK);
        ComPtr<IKTFlag> flag;
        creator->CreateFlag(point.Get(), flag.Put());
        return flag;
    }
    ComPtr<IKTStopsCollection> MakeStops(std::initializer_list<std::pair<double, double>> places) {
        ComPtr<IKTStopsCollection> stops = library_.Create<ktclass::StopsCollection>();
        for (const auto& [column, row] : places) {
            const ComPtr<IKTStop> stop = library_.Create<ktclass::Stop>();
            stop->put_Flag(PutFlag(column, row).Get());
            stops->Add(stop.Get());
        }
        return stops;
    }
    ComPtr<IKTDirections> Solve(const ComPtr<IKTStopsCollection>& stops, IKTProgressSink* sink = nullptr) {
        ComPtr<IKTDirections> directions;
        EXPECT_EQ(router_->Solve(stops.Get(), sink, directions.Put()), S_OK);
        return directions;
    }

    // Members are destroyed in reverse order: the router is released before the library it came
    // from, and the folder lasts longest.
    const TemporaryFolder folder_;
    const ComLibrary library_{"libktrouter.so"};
    ComPtr<IKTRouter> router_;
};

// Questions are counted from 1, so the count never meets this value.
inline constexpr int kNever = -1;

/// Stops a search at one of its questions, and does something else at each of them.
class Sink final : public HostObject<IKTProgressSink> {
public:
    explicit Sink(
        int stopAt, std::function<void()> act = [] {}, VARIANT_BOOL yes = VARIANT_TRUE)
        : stopAt_(stopAt), act_(std::move(act)), yes_(yes) {}

    HRESULT GoOn(VARIANT_BOOL* goesOn) override {
        // Runs before the question is counted. With stopAt 3 the answers are yes_, yes_,
        // VARIANT_FALSE, and yes_ again should a fourth question come.
        act_();
        *goesOn = ++questions_ == stopAt_ ? VARIANT_FALSE : yes_;
        return S_OK;
    }

    bool HasStopped() const { return questions_ >= stopAt_; }

private:
    int stopAt_;
    std::function<void()> act_;
    VARIANT_BOOL yes_;
    int questions_ = 0;
};
