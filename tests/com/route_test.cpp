#include <gtest/gtest.h>

#include "com/host/library.h"
#include "network/writer/dataset_writer.h"
#include "support/temporary_folder.h"

namespace {

/// The network of nine junctions behind the component, as a host loads it.
class ComRoute : public testing::Test {
protected:
    ComRoute() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
        EXPECT_EQ(library_.Create<ktclass::RouterFactory>()->CreateRouter(folder_.Path("city.rs").c_str(),
                                                                          router_.Put()),
                  S_OK);
    }

    /// In steps of the grid from its lower left corner.
    ComPtr<IKTFlag> PutFlag(double column, double row) {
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

    const TemporaryFolder folder_;
    const ComLibrary library_{"libktrouter.so"};
    ComPtr<IKTRouter> router_;
};

constexpr double kSecond = 1.0 / 86400;

TEST_F(ComRoute, TellsLengthAndTime) {
    // From the middle of Low Street, east of the centre, to the middle of Ring Road west of it.
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    ComPtr<IKTDirections> route = Solve(stops);
    ASSERT_TRUE(route);
    DATE time = 0;
    EXPECT_EQ(route->get_DriveTime(&time), S_OK);
    EXPECT_NEAR(time, 133 * kSecond, 1e-9);

    EXPECT_EQ(router_->put_Impedance(u"Length"), S_OK);
    route = Solve(stops);
    ASSERT_TRUE(route);
    double miles = 0;
    EXPECT_EQ(route->get_TotalLength(&miles), S_OK);
    EXPECT_NEAR(miles * 1609.33, 2298.3, 0.1);
}

TEST_F(ComRoute, OutlivesItsRouter) {
    ComPtr<IKTFlagCreator> creator;
    ASSERT_EQ(router_->get_FlagCreator(creator.Put()), S_OK);
    router_ = nullptr;
    ComPtr<IKTFlag> flag;
    {
        const ComPtr<IKTRouterPoint> point = library_.Create<ktclass::Point>();
        point->put_X(10);
        point->put_Y(50);
        EXPECT_EQ(creator->CreateFlag(point.Get(), flag.Put()), S_OK);
        point->put_X(20);
        ComPtr<IKTFlag> none;
        EXPECT_EQ(creator->CreateFlag(point.Get(), none.Put()), E_FAIL);
        EXPECT_FALSE(none);
    }
    creator = nullptr;
    EXPECT_FALSE(library_.IsUnused());
    flag = nullptr;
    EXPECT_TRUE(library_.IsUnused());
}

/// Stops a search at one of its questions.
class Sink final : public IKTProgressSink {
public:
    explicit Sink(int stopAt) : stopAt_(stopAt) {}

    HRESULT QueryInterface(const GUID&, void**) override { return E_NOINTERFACE; }
    uint32_t AddRef() override { return 2; }
    uint32_t Release() override { return 1; }
    HRESULT GetTypeInfoCount(uint32_t*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(uint32_t, uint32_t, IUnknown**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(const GUID&, char16_t**, uint32_t, uint32_t, int32_t*) override {
        return E_NOTIMPL;
    }
    HRESULT Invoke(int32_t, const GUID&, uint32_t, uint16_t, void*, VARIANT*, void*, uint32_t*) override {
        return E_NOTIMPL;
    }
    HRESULT GoOn(VARIANT_BOOL* goesOn) override {
        *goesOn = ++questions_ == stopAt_ ? VARIANT_FALSE : VARIANT_TRUE;
        return S_OK;
    }

    bool HasStopped() const { return questions_ >= stopAt_; }

private:
    int stopAt_;
    int questions_ = 0;
};

TEST_F(ComRoute, StopsWhenTheHostWants) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    for (int stopAt = 1;; ++stopAt) {
        Sink sink(stopAt);
        const ComPtr<IKTDirections> route = Solve(stops, &sink);
        EXPECT_EQ(!route, sink.HasStopped()) << "question " << stopAt;
        if (!sink.HasStopped()) {
            EXPECT_GT(stopAt, 1);
            break;
        }
        EXPECT_TRUE(Solve(stops)) << "after question " << stopAt;
    }
}

}  // namespace
