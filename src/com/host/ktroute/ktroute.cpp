// Tells how to drive through a dataset: ktroute city.rs 10.004,50.001 10.012,50.014
// or, as GeoJSON, the areas that can be reached: ktroute --minutes 5,10 city.rs 10.004,50.001

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <unicode/ulocdata.h>

#include "com/host/library.h"
#include "platform/debug_output.h"
#include "platform/utf8.h"

namespace {

constexpr int kNoResult = 1;
constexpr int kWrongArguments = 2;

struct Failure {
    int exitCode;
    std::string text;
};

/// What the engine tells developers of errors. Several calls may find the same one.
std::string errors;
int timesTold = 0;

void KeepErrors(std::u16string_view line) {
    constexpr std::u16string_view kError = u"ERROR: ";
    if (!line.starts_with(kError)) return;
    ++timesTold;
    const std::string error =
        '\n' + platform::ToUtf8(line.substr(kError.size(), line.size() - kError.size() - 1));
    if ((errors + '\n').find(error + '\n') == errors.npos) errors += error;
}

struct Place {
    std::string_view text;
    double x;
    double y;
};

std::optional<double> ReadNumber(std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
        return std::nullopt;
    return number;
}

Place ReadPlace(std::string_view text) {
    const size_t comma = text.find(',');
    if (comma != std::string_view::npos) {
        const std::optional<double> x = ReadNumber(text.substr(0, comma));
        const std::optional<double> y = ReadNumber(text.substr(comma + 1));
        if (x && y) return {text, *x, *y};
    }
    throw Failure{kWrongArguments, "\"" + std::string(text) + "\" is no point such as 9.52,47.14"};
}

/// Rising limits.
std::vector<double> ReadMinutes(std::string_view text) {
    std::vector<double> minutes;
    double last = 0;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(',', start), text.size());
        const std::optional<double> limit = ReadNumber(text.substr(start, end - start));
        if (!limit || !(*limit > last))
            throw Failure{kWrongArguments,
                          "\"" + std::string(text) + "\" are no rising minutes such as 5,10"};
        minutes.push_back(last = *limit);
        start = end + 1;
    }
    return minutes;
}

void Check(HRESULT result, const std::string& failure) {
    if (result != S_OK) throw Failure{kNoResult, failure};
}

ComPtr<IKTRouter> OpenRouter(const ComLibrary& library, const std::string& network) {
    std::error_code unknown;  // the component tells why
    if (!std::filesystem::exists(network, unknown) && !unknown)
        throw Failure{kNoResult, "there is no file " + network};
    const std::u16string path = std::filesystem::absolute(network).lexically_normal().u16string();
    ComPtr<IKTRouter> router;
    if (library.Create<ktclass::RouterFactory>()->CreateRouter(path.c_str(), router.Put()) != S_OK)
        throw Failure{kNoResult, network + " cannot be opened as a network" + errors};
    return router;
}

ComPtr<IKTFlag> MakeFlag(const ComLibrary& library, IKTRouter& router, const Place& place) {
    const ComPtr<IKTRouterPoint> point = library.Create<ktclass::Point>();
    point->put_X(place.x);
    point->put_Y(place.y);
    ComPtr<IKTFlagCreator> flags;
    Check(router.get_FlagCreator(flags.Put()), "points cannot be put on streets");
    ComPtr<IKTFlag> flag;
    const int toldBefore = timesTold;
    const HRESULT result = flags->CreateFlag(point.Get(), flag.Put());
    const std::string text(place.text);
    Check(result,
          (timesTold > toldBefore ? text + " cannot be put on a street"
                                  : "no street lies within 250 m of " + text + " (longitude comes first)") +
              errors);
    return flag;
}

/// Hours, minutes and seconds.
std::string WriteTime(DATE time) {
    constexpr double kFirstOfJanuary2000 = 36526;
    const double days = time < 1 ? time : time - kFirstOfJanuary2000;
    const long seconds = static_cast<long>(days * 86400 + 0.5);
    std::array<char, 32> text{};
    std::snprintf(text.data(), text.size(), "%ld:%02ld:%02ld", seconds / 3600, seconds / 60 % 60,
                  seconds % 60);
    return text.data();
}

/// The text that one of the component's methods hands out, without blanks in front; empty when it has none.
template <class Object>
std::string ReadText(Object& object, HRESULT (Object::*getText)(BSTR*)) {
    Bstr text;
    (object.*getText)(text.Put());
    const std::u16string_view found = text.View();
    return platform::ToUtf8(found.substr(std::min(found.find_first_not_of(u' '), found.size())));
}

/// What there is to do on the way, one line each.
void PrintItems(IKTDirections& directions) {
    int32_t count = 0;
    directions.get_Count(&count);
    for (int32_t i = 0, line = 0; i < count; ++i) {
        ComPtr<IKTDirItem> item;
        Check(directions.get_Item(i, item.Put()), "the directions cannot be read");
        const std::string text = ReadText(*item, &IKTDirItem::get_Text);
        const std::string drive = ReadText(*item, &IKTDirItem::get_DriveText);
        // Names such as "Main Str." end a sentence by themselves.
        const char* const gap = text.empty() || drive.empty() ? "" : text.ends_with('.') ? " " : ". ";
        if (!text.empty() || !drive.empty())
            std::printf("%d. %s%s%s\n", ++line, text.c_str(), gap, drive.c_str());
    }
}

/// What the directions say of the whole route, or its length and time when they say nothing.
void PrintSummary(IKTDirections& directions, int32_t lengthUnit) {
    const std::string text = ReadText(directions, &IKTDirections::get_Text);
    if (!text.empty()) {
        std::puts(text.c_str());
        return;
    }
    double length = 0;
    directions.get_TotalLength(&length);
    DATE time = 0;
    directions.get_TotalTime(&time);
    // Styles without the attribute TIME do not know it.
    const std::string told = time > 0 ? ", " + WriteTime(time) : "";
    std::printf("%.2f %s%s\n", length, lengthUnit == ktKilometers ? "km" : "miles", told.c_str());
}

/// The unit of length that people use where this program runs.
int32_t ChooseLengthUnit() {
    UErrorCode status = U_ZERO_ERROR;
    return ulocdata_getMeasurementSystem(uloc_getDefault(), &status) == UMS_SI ? ktKilometers : ktMiles;
}

/// Turns on the spot only where that saves some minutes. Null when there are no directions.
ComPtr<IKTDirections> Solve(IKTRouter& router, IKTRouterSetup& setup, IKTStopsCollection& stops) {
    constexpr DATE kWorthTurning = 3.0 / (24 * 60);
    const auto solve = [&](KTUTurnPolicy uTurns) {
        setup.put_UTurnPolicy(uTurns);
        ComPtr<IKTDirections> directions;
        Check(router.Solve(&stops, nullptr, directions.Put()), "the route cannot be computed");
        return directions;
    };
    ComPtr<IKTDirections> fastest = solve(ktUTurnsAlways);
    if (!fastest) return fastest;
    const std::string told = errors;
    ComPtr<IKTDirections> onwards = solve(ktUTurnsNever);
    if (!onwards) {
        errors = told;  // there is a way
        return fastest;
    }
    DATE least = 0;
    fastest->get_DriveTime(&least);
    DATE time = 0;
    onwards->get_DriveTime(&time);
    // Where no times are told, nobody knows how long the other way takes.
    return time > 0 && time < least + kWorthTurning ? onwards : fastest;
}

void FindRoute(const std::string& network, const std::vector<Place>& places) {
    const ComLibrary library("libktrouter.so");
    const ComPtr<IKTRouter> router = OpenRouter(library, network);
    const ComPtr<IKTRouterSetup> setup = router.Query<IKTRouterSetup>();
    setup->put_DirectionsLengthUnits(ChooseLengthUnit());
    const ComPtr<IKTStopsCollection> stops = library.Create<ktclass::StopsCollection>();
    for (const Place& place : places) {
        const ComPtr<IKTStop> stop = library.Create<ktclass::Stop>();
        stop->put_Flag(MakeFlag(library, *router, place).Get());
        Check(stops->Add(stop.Get()), "there are too many stops");
    }
    const ComPtr<IKTDirections> directions = Solve(*router, *setup, *stops.Get());
    if (!directions) throw Failure{kNoResult, "there are no directions" + errors};
    PrintItems(*directions);
    // The unit in use is another one when the dataset does not know what was asked for.
    int32_t lengthUnit = 0;
    setup->get_DirectionsLengthUnits(&lengthUnit);
    PrintSummary(*directions, lengthUnit);
    // Authors of styles and datasets want to know why a name or a line is missing.
    std::fflush(stdout);
    if (!errors.empty())
        std::fprintf(stderr, "ktroute: the directions may lack something%s\n", errors.c_str());
}

/// The fewest digits that tell the number from all others, with a point in every locale.
std::string WriteNumber(double number) {
    std::array<char, 32> text{};
    return {text.data(), std::to_chars(text.data(), text.data() + text.size(), number).ptr};
}

/// An area as a feature of GeoJSON, where outlines run counterclockwise and end where they begin. Coordinates
/// stay those of the dataset.
std::string WriteArea(double minutes, IKTPolygon& area) {
    const std::string failure = "the area cannot be read";
    ComPtr<IKTPointsCollection> outline;
    Check(area.get_Item(0, outline.Put()), failure);
    int32_t count = 0;
    outline->get_Count(&count);
    std::string corners;
    for (int32_t i = count; i >= 0; --i) {
        ComPtr<IKTRouterPoint> corner;
        Check(outline->get_Item(i == count ? 0 : i, corner.Put()), failure);
        double x = 0;
        double y = 0;
        corner->get_X(&x);
        corner->get_Y(&y);
        corners += (corners.empty() ? "[" : ",[") + WriteNumber(x) + ',' + WriteNumber(y) + ']';
    }
    return R"({"type":"Feature","properties":{"minutes":)" + WriteNumber(minutes) +
           R"(},"geometry":{"type":"Polygon","coordinates":[[)" + corners + "]]}}";
}

void FindAreas(const std::string& network, const Place& origin, const std::vector<double>& minutes) {
    const ComLibrary library("libktrouter.so");
    const ComPtr<IKTRouter> router = OpenRouter(library, network);
    const ComPtr<IKTDTInput> input = library.Create<ktclass::KTDTInput>();
    input->put_Origin(MakeFlag(library, *router, origin).Get());
    const auto count = static_cast<int32_t>(minutes.size());
    Check(input->put_LimitCount(count), "there are too many limits");
    for (int32_t i = 0; i < count; ++i)
        input->put_Limit(i, minutes[static_cast<size_t>(i)] * 60);
    input->put_FirstSwitch(VARIANT_FALSE);  // no upper levels: with these, more minutes may reach less
    ComPtr<IKTDTOutput> areas;
    Check(router.Query<IKTDTRouter>()->SolveDriveTime(input.Get(), nullptr, areas.Put()),
          "the areas cannot be computed");
    if (!areas) throw Failure{kNoResult, "there are no areas" + errors};
    std::string features;
    // Viewers draw one over the other, so the largest comes first.
    for (int32_t i = count - 1; i >= 0; --i) {
        ComPtr<IKTPolygon> area;
        Check(areas->get_Polygon(i, area.Put()), "the area cannot be read");
        features += (features.empty() ? "\n" : ",\n") + WriteArea(minutes[static_cast<size_t>(i)], *area);
    }
    std::printf("{\"type\":\"FeatureCollection\",\"features\":[%s\n]}\n", features.c_str());
}

/// Much of it may only be written now.
void CloseOutput() {
    const bool hasFailed = std::ferror(stdout) != 0;
    if (std::fclose(stdout) != 0 || hasFailed) throw Failure{kNoResult, "the output cannot be written"};
}

void Run(std::vector<std::string_view> texts) {
    std::vector<double> minutes;
    if (texts.size() >= 2 && texts[0] == "--minutes") {
        minutes = ReadMinutes(texts[1]);
        texts.erase(texts.begin(), texts.begin() + 2);
    }
    if (texts.empty() || texts[0].starts_with("--"))
        throw Failure{kWrongArguments,
                      "usage: ktroute NETWORK X,Y X,Y... or ktroute --minutes 5,10 NETWORK X,Y"};
    const std::string network(texts[0]);
    std::vector<Place> places;
    for (size_t i = 1; i < texts.size(); ++i)
        places.push_back(ReadPlace(texts[i]));
    if (minutes.empty() && places.size() < 2)
        throw Failure{kWrongArguments, "a route needs two points or more"};
    if (!minutes.empty() && places.size() != 1) throw Failure{kWrongArguments, "areas need one point"};
    minutes.empty() ? FindRoute(network, places) : FindAreas(network, places[0], minutes);
    CloseOutput();
}

}  // namespace

int main(int count, char** arguments) {
    platform::SetDebugSink(KeepErrors);
    try {
        Run({arguments + 1, arguments + count});
        return 0;
    } catch (const Failure& failure) {
        std::fprintf(stderr, "ktroute: %s\n", failure.text.c_str());
        return failure.exitCode;
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "ktroute: %s\n", failure.what());
        return kNoResult;
    }
}
