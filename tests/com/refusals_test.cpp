/*
 * Lets one request to the system fail after another, and checks that the routing component answers
 * as before once the trouble is over. The fixture writes a small town in which turns, signs,
 * landmarks and times shape one route, so that lost or wrong data show in its text. Write comes
 * first, then Open, then a question through Tell or Reach. RefuseRequest is set just before the
 * part under test, and StopRefusing ends it, since a countdown left over would strike a later
 * request.
 */
#include "com/refusals.h"

#include <filesystem>
#include <functional>

#include <gtest/gtest.h>

#include "com/host/library.h"
#include "costs/calendar/codes.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/directions_tables.h"
#include "network/writer/landmarks_writer.h"
#include "network/writer/layers_writer.h"
#include "network/writer/signs_writer.h"
#include "network/writer/timetable_writer.h"
#include "network/writer/turn_writer.h"
#include "platform/file.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/temporary_folder.h"

namespace {

using writer::InsertText;

/// Ring Road is reached over the middle of the town, as a jam and a banned manoeuvre lie on the other ways.
/// A sign and a landmark stand where the route comes there.
class Refusals : public testing::Test {
protected:
    // Builds the whole dataset anew, with the same town on each level. The folder is emptied
    // first, as some tests write four datasets in a row and no file of an earlier one may remain.
    void Write(uint32_t levels, bool hasLayers) {
        for (const auto& file : std::filesystem::directory_iterator(folder_.Native()))
            std::filesystem::remove(file.path());
        const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
        writer::WriteDataset(folder_.Native(), std::vector(levels, nine));
        // There is one map fewer than levels: none for one level, one for two.
        folder_.Write("net0.tur", writer::WriteTurns({{16, 5, 14}},
                                                     std::vector(levels - 1, writer::MapLevels(nine, nine))));
        writer::AddSigns(folder_.Native(), {{"Exit 1", {11}, {5, true}, "York"}});
        writer::AddLandmarks(folder_.Native(), {{"JG", "Old Mill", {11, 0, 1}}});
        // The rows run from eight to ten, so a route that starts at nine meets them.
        std::vector<writer::TimetableRow> rows;
        for (uint32_t level = 0; level < levels; ++level)
            rows.push_back({6, At(8), At(10), 600, level});
        writer::WriteTimetable(folder_.Native(), "times", rows);
        // The layer names 12 and 13, which are 2 * 6 and 2 * 6 + 1 for the 6 of the rows above,
        // with the same 600.
        const writer::TimeLayer jam{.slice = {}, .numbers = {{12, 600}, {13, 600}}};
        folder_.Write("times.rdt", writer::WriteLayeredFile(std::vector(
                                       levels, writer::LayeredLevel{.elements = 24, .layers = {jam}})));

        // Both kinds of time file are written, but the descriptor names one of them: times.rdt
        // with layers, times.rdc without.
        const std::filesystem::path descriptor = folder_.Native() / "city.rs";
        InsertText(descriptor, "</net:Hierarchy>",
                   hasLayers ? R"(<net:TimeDomains><net:TimeDomain attribute="Time" elementtype="Edge" )"
                               R"(href="times.rdt"/></net:TimeDomains>)"
                             : R"(<net:TimeDomains><net:TimeDomain attribute="Time" elementtype="Edge" )"
                               R"(href="times.rdc"/></net:TimeDomains>)");
        for (const char* parameter : {"AreaMin", "ExitsMin", "AreaMax"})
            InsertText(descriptor, "<net:Params>",
                       "<tgx:Param name=\"" + std::string(parameter) + "\" value=\"1\"/>");
        // The text that goes into resources.xml below names this token. Both are needed for "after
        // Old Mill" in the directions.
        InsertText(folder_.Native() / "city.xml", "<Tokens>",
                   R"(<Token id="BeforeTurn" type="eTTPosition"><Param name="Origin" value="eOTBegin"/>)"
                   R"(<Param name="Position" value="ePTPrevious"/></Token>)");
        InsertText(folder_.Native() / "resources.xml", " ({ at } #SignpostExit)",
                   " ({ after } #BeforeTurn(LANDMARK_GUIDANCE_NAME))");
    }

    // The result code is dropped, so a failure shows as an empty pointer.
    ComPtr<IKTRouter> Open() {
        ComPtr<IKTRouter> router;
        library_.Create<ktclass::RouterFactory>()->CreateRouter(folder_.Path("city.rs").c_str(),
                                                                router.Put());
        return router;
    }
    /// The directions at nine o'clock. Empty when there are none, or something fails.
    std::string Tell(IKTRouter& router) {
        ComPtr<IKTTripPlanSettings> trip;
        router.get_TripPlanSettings(trip.Put());
        if (!trip) return {};
        trip->put_Enabled(VARIANT_TRUE);
        trip->put_DayStartTime(0);
        trip->put_DayEndTime(0);
        trip->put_StartTime(45000 + 9.0 / 24);
        ComPtr<IKTFlagCreator> creator;
        router.get_FlagCreator(creator.Put());
        if (!creator) return {};
        const ComPtr<IKTStopsCollection> stops = library_.Create<ktclass::StopsCollection>();
        // Columns and rows lie 1/128 of a degree apart, counted from 10 east and 50 north: {1.5,
        // 0} is 10.01171875, 50 and {0.5, 2} is 10.00390625, 50.015625.
        for (const auto& [column, row] : {std::pair(1.5, 0.0), {0.5, 2.0}}) {
            const ComPtr<IKTRouterPoint> point = library_.Create<ktclass::Point>();
            point->put_X(10 + column / 128);
            point->put_Y(50 + row / 128);
            const ComPtr<IKTStop> stop = library_.Create<ktclass::Stop>();
            ComPtr<IKTFlag> flag;
            if (creator->CreateFlag(point.Get(), flag.Put()) != S_OK) return {};
            if (stop->put_Flag(flag.Get()) != S_OK || stops->Add(stop.Get()) != S_OK) return {};
        }
        ComPtr<IKTDirections> directions;
        if (router.Solve(stops.Get(), nullptr, directions.Put()) != S_OK || !directions) return {};
        std::string told;
        int32_t count = 0;
        directions->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTDirItem> item;
            Bstr text;
            // One line that fails drops those before it, so the answer is whole or empty. The test
            // of refused requests relies on this.
            if (directions->get_Item(i, item.Put()) != S_OK || item->get_Text(text.Put()) != S_OK) return {};
            told += platform::ToUtf8(text.View()) + "\n";
        }
        return told;
    }

    /// The streets that are reached in ten minutes, as their lines.
    std::string Reach(IKTRouter& router) {
        ComPtr<IKTFlagCreator> creator;
        router.get_FlagCreator(creator.Put());
        const ComPtr<IKTRouterPoint> point = library_.Create<ktclass::Point>();
        point->put_X(10 + 1.5 / 128);
        point->put_Y(50);
        const ComPtr<IKTDTInput> input = library_.Create<ktclass::KTDTInput>();
        ComPtr<IKTFlag> flag;
        if (creator->CreateFlag(point.Get(), flag.Put()) != S_OK) return {};
        input->put_Origin(flag.Get());
        // The count comes before the limit, as a limit whose index is beyond the count is refused.
        input->put_LimitCount(1);
        input->put_Limit(0, 600);
        ComPtr<IKTDTRouter> areas;
        router.QueryInterface(IKTDTRouter::iid, reinterpret_cast<void**>(areas.Put()));
        ComPtr<IKTDTOutput> output;
        areas->SolveDriveTime(input.Get(), nullptr, output.Put());
        // The pointer decides and not the result code, since S_OK can come without any areas.
        if (!output) return {};
        ComPtr<IKTDTDump> streets;
        output->get_Dump(0, streets.Put());
        std::string lines;
        int32_t count = 0;
        streets->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTPointsCollection> line;
            if (streets->get_Item(i, line.Put()) != S_OK) return {};
            ComPtr<IKTRouterPoint> start;
            line->get_Item(0, start.Put());
            double x = 0;
            start->get_X(&x);
            // A street is told by the longitude of its first point, with the six decimals of
            // to_string. That is enough to compare two answers for the same town.
            lines += std::to_string(x) + " ";
        }
        return lines;
    }

    /// What a host hears when the n-th request is refused, and what when it asks again.
    struct Answers {
        bool wasRefused = false;
        std::string first{};
        std::string again{};
    };
    // The request is set before the router is opened, so the countdown runs through opening and
    // solving alike. A router that came through is asked again itself, which shows that it
    // recovers. A new one is opened only if there is none.
    Answers Refuse(Request request, uint32_t number) {
        Answers answers;
        ComPtr<IKTRouter> router;
        RefuseRequest(request, number);
        try {
            router = Open();
            if (router) answers.first = Tell(*router);
        } catch (const std::exception&) {
            // The test itself was refused memory.
        }
        // This has to come before the second question, or what is left of the countdown would
        // strike there.
        answers.wasRefused = StopRefusing();
        if (!router) router = Open();
        if (router) answers.again = Tell(*router);
        return answers;
    }

    // Members are destroyed in reverse order, so the library goes before the folder whose files it
    // reads.
    const TemporaryFolder folder_;
    const ComLibrary library_{"libktrouter.so"};
};

// Thousands of pieces of memory are asked for. So each of the datasets tries others.
TEST_F(Refusals, PassWithTheNextRequest) {
    constexpr uint32_t kMemoryStep = 16;
    const std::string expected =
        "Start on Low Street\nTurn right onto Centre Lane\nTurn right onto Mid Street\nTurn left onto East "
        "Road\n"
        "Turn left onto Ring Road at Exit 1 after Old Mill to York\nArrive\n";
    // The four datasets begin with pieces 1, 5, 9 and 13 and go on in steps of 16, so together
    // they cover every fourth number.
    uint32_t firstPiece = 1;
    for (const uint32_t levels : {1, 2})
        for (const bool hasLayers : {false, true}) {
            Write(levels, hasLayers);
            const struct {
                const char* what;
                Request request;
                uint32_t first;
                uint32_t step;
                uint32_t least;  ///< that there are
            } series[] = {{"read", Request::read, 1, 1, 25},
                          {"file", Request::openFile, 1, 1, 15},
                          {"piece of memory", Request::allocate, firstPiece, kMemoryStep, 5000}};
            for (const auto& [what, request, first, step, least] : series) {
                uint32_t number = first;
                // The loop ends with a number beyond the last request. If there are 30 reads,
                // number 31 is not refused and the loop leaves 32, so the comparison with least
                // shows that it did not end too early.
                for (bool wasRefused = true; wasRefused; number += step) {
                    const Answers answers = Refuse(request, number);
                    // A refusal may cost the host its answer, but must not give it a wrong one or
                    // a part of one.
                    EXPECT_TRUE(answers.first.empty() || answers.first == expected)
                        << what << " " << number << ": " << answers.first;
                    EXPECT_EQ(answers.again, expected) << what << " " << number;
                    wasRefused = answers.wasRefused;
                }
                EXPECT_GT(number, least) << what;
            }
            firstPiece += kMemoryStep / 4;
        }
}

// Some damage shows only when the data are used, long after they were read.
TEST_F(Refusals, AndDamageAreForgottenAfterTheRequest) {
    const std::function<std::string(IKTRouter&)> requests[] = {
        [this](IKTRouter& router) { return Tell(router); },
        [this](IKTRouter& router) { return Reach(router); }};
    for (const uint32_t levels : {1, 2})
        for (const bool hasLayers : {false, true}) {
            Write(levels, hasLayers);
            for (const auto& ask : requests) {
                const std::string expected = ask(*Open());
                EXPECT_FALSE(expected.empty());
                for (const Request request : {Request::read, Request::endedRead, Request::damagedRead}) {
                    uint32_t number = 0;
                    for (bool wasRefused = true; wasRefused;) {
                        // A router keeps what it has read, so each number needs a new one. It is
                        // opened before the request is set, so that the countdown covers the
                        // question alone.
                        const ComPtr<IKTRouter> router = Open();
                        RefuseRequest(request, ++number);
                        // This answer is not looked at, as damaged data may lead anywhere. The
                        // next one, from the same router, has to be right.
                        ask(*router);
                        wasRefused = StopRefusing();
                        EXPECT_EQ(ask(*router), expected)
                            << "read " << number << " of kind " << static_cast<int>(request);
                    }
                    // The last number was not refused, so this means that at least ten reads were.
                    EXPECT_GT(number, 10u);
                }
            }
        }
}

// A file that is missing or cut short leaves the answer as it is, or developers hear its name.
TEST_F(Refusals, OfDamagedFilesNameThese) {
    const auto tell = [&](DeveloperLines& lines) {
        const ComPtr<IKTRouter> router = Open();
        // The directions are finished before the errors are taken. As arguments of one call, the
        // two would have no fixed order.
        const std::string told = router ? Tell(*router) : "";
        return std::pair(told, lines.TakeErrors());
    };
    for (const uint32_t levels : {1, 2})
        for (const bool hasLayers : {false, true}) {
            Write(levels, hasLayers);
            DeveloperLines lines;
            const std::string expected = tell(lines).first;
            // The names are gathered first, as the loop below removes and rewrites files in this
            // folder.
            std::vector<std::filesystem::path> files;
            for (const auto& file : std::filesystem::directory_iterator(folder_.Native()))
                if (file.path().filename() != "city.rs") files.push_back(file.path());
            for (const std::filesystem::path& file : files) {
                // The whole content is kept, to cut pieces from it and to put the file back before
                // the next one is damaged.
                const std::string sound = folder_.Read(file.filename().string());
                for (const size_t part : {0, 1, 2, 3}) {  // quarters of the file; 0: there is none
                    if (part == 0 && file.extension() == ".tur") continue;  // most datasets do without
                    std::filesystem::remove(file);
                    // Multiplying before dividing keeps the remainder: three quarters of 10 bytes
                    // are 30 / 4 = 7, not 3 * 2 = 6.
                    if (part > 0)
                        folder_.Write(file.filename().string(), sound.substr(0, sound.size() * part / 4));
                    const auto [told, errors] = tell(lines);
                    // A changed answer passes only if an error gives the full path of this very
                    // file, followed by a colon.
                    EXPECT_TRUE(told == expected || errors.find(file.string() + ": ") != errors.npos)
                        << levels << " levels, " << part << " quarters of " << file.filename() << "\n"
                        << told << errors;
                }
                folder_.Write(file.filename().string(), sound);
            }
        }
}

// After them, a route took as long as the first one.
TEST_F(Refusals, WrongQuestionsDropNothingThatWasRead) {
    Write(1, false);
    DeveloperLines lines;
    const ComPtr<IKTRouter> router = Open();
    ComPtr<IKTNetAttributesAccess> access;
    router->get_NetAttributesAccess(access.Put());
    VARIANT value{};
    // This question brings the lengths into memory, so the same one needs no file later.
    EXPECT_EQ(access->AttributeValue(u"Length", 0, &value), S_OK);
    const struct {
        const char16_t* name;
        int32_t street;
        const char* complaint;
    } questions[] = {{u"TurnRestriction", 0, "TurnRestriction: Streets do not have this attribute\n"},
                     {u"Length", 99, "There is no street of this number\n"}};
    for (const auto& [name, street, complaint] : questions) {
        EXPECT_EQ(access->AttributeValue(name, street, &value), E_FAIL);
        EXPECT_EQ(lines.TakeErrors(), complaint);
        // If the next question read anything, that read would fail and StopRefusing would answer
        // true.
        RefuseRequest(Request::read, 1);
        EXPECT_EQ(access->AttributeValue(u"Length", 0, &value), S_OK);
        EXPECT_FALSE(StopRefusing()) << "it was read again";
    }
}

TEST_F(Refusals, LeaveNoFileOpen) {
    Write(1, false);
    const std::u16string path = folder_.Path("city.rs");
    const auto countFiles = [] {
        // Listing this folder opens a file itself, but does so at both counts, so these can be
        // compared.
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    const auto before = countFiles();
    uint32_t number = 0;
    do {
        // Each round lets a later piece of memory fail while the file is being opened, until one
        // round passes without a refusal. A file that did open is closed at the end of its block,
        // so what remains could come only from an opening that was broken off.
        RefuseRequest(Request::allocate, ++number);
        try {
            const CFile file(path, CFile::readOnly);
        } catch (const std::bad_alloc&) {
        }
    } while (StopRefusing());
    EXPECT_GT(number, 3);
    EXPECT_EQ(countFiles(), before);
}

TEST_F(Refusals, TellWhenTooManyFilesAreOpen) {
    Write(1, false);
    DeveloperLines lines;
    // The first file to be opened is the descriptor. The error is EMFILE, and the message has to
    // tell this cause.
    RefuseRequest(Request::openFile, 1);
    EXPECT_FALSE(Open());
    EXPECT_EQ(lines.TakeErrors(), (folder_.Native() / "city.rs").string() +
                                      ": This cannot be opened, as too many files are open\n");
}

}  // namespace
