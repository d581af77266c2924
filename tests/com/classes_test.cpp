#include <filesystem>

#include "com/com_route.h"

namespace {

/// The object that a method hands out.
template <class Class, class Found>
ComPtr<Found> Get(const ComPtr<Class>& object, HRESULT (Class::*getter)(Found**)) {
    ComPtr<Found> found;
    EXPECT_EQ((object.Get()->*getter)(found.Put()), S_OK);
    return found;
}
template <class Class, class Found>
ComPtr<Found> GetFirst(const ComPtr<Class>& object, HRESULT (Class::*getter)(int32_t, Found**)) {
    ComPtr<Found> found;
    EXPECT_EQ((object.Get()->*getter)(0, found.Put()), S_OK);
    return found;
}

/// Whether an object is of a class, by all that hosts may ask it.
template <class Record>
void ExpectClass(const ComPtr<typename Record::Interface>& object, HRESULT answerForOthers) {
    using Interface = typename Record::Interface;
    SCOPED_TRACE(typeid(Record).name());
    ASSERT_TRUE(object);
    GUID clsid{};
    EXPECT_EQ(object.template Query<IClassID>()->get_CLSID(&clsid), S_OK);
    EXPECT_EQ(clsid, Record::clsid);

    const ComPtr<ISupportErrorInfo> errors = object.template Query<ISupportErrorInfo>();
    EXPECT_EQ(errors->InterfaceSupportsErrorInfo(Interface::iid), S_OK);
    EXPECT_EQ(errors->InterfaceSupportsErrorInfo(IUnknown::iid), answerForOthers);

    EXPECT_EQ(errors.Query<IUnknown>().Get(), object.template Query<IUnknown>().Get());
    EXPECT_EQ(errors.Query<Interface>().Get(), object.Get());
    EXPECT_EQ(static_cast<bool>(errors.Query<IDispatch>()), (std::is_base_of_v<IDispatch, Interface>));
    void* none = object.Get();
    EXPECT_EQ(object->QueryInterface(IClassFactory::iid, &none), E_NOINTERFACE);
    EXPECT_EQ(none, nullptr);
}

TEST_F(ComRoute, HandsOutObjectsOfItsClasses) {
    {
        Open("city.rni");
        const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
        const ComPtr<IKTStop> stop = GetFirst(stops, &IKTStopsCollection::get_Item);
        const ComPtr<IKTFlag> flag = Get(stop, &IKTStop::get_Flag);
        ExpectClass<ktclass::StopsCollection>(stops, S_FALSE);
        ExpectClass<ktclass::Stop>(stop, S_FALSE);
        ExpectClass<ktclass::Flag>(flag, S_FALSE);
        ExpectClass<ktclass::Point>(Get(flag, &IKTFlag::get_Point), S_FALSE);

        const ComPtr<IKTDirections> directions = Solve(stops);
        const ComPtr<IKTDirItem> item = GetFirst(directions, &IKTDirections::get_Item);
        ExpectClass<ktclass::DrivingDirections>(directions, S_FALSE);
        ExpectClass<ktclass::DirItem>(item, S_FALSE);
        ExpectClass<ktclass::PointsCollection>(Get(item, &IKTDirItem::get_Shape), S_FALSE);
        ExpectClass<ktclass::Envelope>(Get(item, &IKTDirItem::get_Envelope), S_FALSE);

        const auto attributes = Get(router_, &IKTRouter::get_NetAttributes);
        const auto speeds = Get(router_, &IKTRouter::get_SpeedGroups);
        ExpectClass<ktclass::NetAttributesCollection>(attributes, E_FAIL);
        ExpectClass<ktclass::NetAttribute>(GetFirst(attributes, &IKTNetAttributesCollection::get_Item),
                                           E_FAIL);
        ExpectClass<ktclass::SpeedGroups>(speeds, S_FALSE);
        ExpectClass<ktclass::SpeedGroup>(GetFirst(speeds, &IKTSpeedGroups::get_Item), S_FALSE);
        ExpectClass<ktclass::NetBarriersCollection>(Get(router_, &IKTRouter::get_NetBarriers), E_FAIL);
        ExpectClass<ktclass::RoadPreferences>(Get(router_, &IKTRouter::get_RoadPreferences), E_FAIL);
        ExpectClass<ktclass::TripPlanSettings>(Get(router_, &IKTRouter::get_TripPlanSettings), S_FALSE);
        ExpectClass<ktclass::NetAttributesAccess>(Get(router_, &IKTRouter::get_NetAttributesAccess), S_FALSE);
        ExpectClass<ktclass::FlagCreator>(Get(router_, &IKTRouter::get_FlagCreator), S_FALSE);
        ExpectClass<ktclass::Router>(router_, E_FAIL);

        const ComPtr<IKTDTInput> question = library_.Create<ktclass::KTDTInput>();
        question->put_Origin(flag.Get());
        question->put_LimitCount(1);
        question->put_Limit(0, 60);
        ComPtr<IKTDTOutput> areas;
        EXPECT_EQ(router_.Query<IKTDTRouter>()->SolveDriveTime(question.Get(), nullptr, areas.Put()), S_OK);
        ExpectClass<ktclass::KTDTInput>(question, E_FAIL);
        ExpectClass<ktclass::KTDTOutput>(areas, E_FAIL);
        ExpectClass<ktclass::KTPolygon>(GetFirst(areas, &IKTDTOutput::get_Polygon), E_FAIL);
        ExpectClass<ktclass::KTDTDump>(GetFirst(areas, &IKTDTOutput::get_Dump), E_FAIL);

        ExpectClass<ktclass::RouterFactory>(library_.Create<ktclass::RouterFactory>(), E_FAIL);
        ExpectClass<ktclass::NetBarrier>(library_.Create<ktclass::NetBarrier>(), E_FAIL);
        ExpectClass<ktclass::Restriction>(library_.Create<ktclass::Restriction>(), S_FALSE);
    }
    router_ = nullptr;
    EXPECT_TRUE(library_.IsUnused());
}

TEST_F(ComRoute, RefusesBrokenDatasets) {
    router_ = nullptr;
    const ComPtr<IKTRouterFactory> factory = library_.Create<ktclass::RouterFactory>();
    const auto open = [&](const char* network) {
        ComPtr<IKTRouter> router;
        const HRESULT result = factory->CreateRouter(folder_.Path(network).c_str(), router.Put());
        EXPECT_EQ(static_cast<bool>(router), result == S_OK);
        return result;
    };
    for (const char* missing : {"streets.tgx", "streets.prj", "net0.tpc", "net0.wt2", "city.xml"}) {
        const std::filesystem::path file = folder_.Native() / missing;
        std::filesystem::rename(file, folder_.Native() / "away");
        EXPECT_EQ(open("city.rs"), E_FAIL) << missing;
        EXPECT_EQ(open("city.rni"), E_FAIL) << missing;
        std::filesystem::rename(folder_.Native() / "away", file);
        EXPECT_EQ(open("city.rs"), S_OK) << missing;
    }
    EXPECT_EQ(open("city.txt"), E_FAIL);

    ComPtr<IKTRouter> router;
    EXPECT_EQ(factory->CreateRouter(nullptr, nullptr), E_POINTER);
    EXPECT_EQ(factory->CreateRouter(nullptr, router.Put()), E_INVALIDARG);
    const std::u16string network = folder_.Path("city.rs");
    EXPECT_EQ(factory->CreateRouterWithConfiguration(network.c_str(), nullptr, router.Put()), E_INVALIDARG);
    EXPECT_EQ(factory->CreateRouterWithConfiguration(network.c_str(), u"", router.Put()), E_FAIL);
}

}  // namespace
