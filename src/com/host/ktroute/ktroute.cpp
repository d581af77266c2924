// Finds a route in a dataset: ktroute city.rs 10.004,50.001 10.012,50.014

#include <charconv>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "com/host/library.h"
#include "platform/debug_output.h"
#include "platform/paths.h"

namespace {

constexpr int kNoResult = 1;
constexpr int kWrongArguments = 2;

struct Failure {
    int exitCode;
    std::string text;
};

struct Place {
    std::string_view text;
    double x;
    double y;
};

std::optional<double> ReadNumber(std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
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

void Check(HRESULT result, const std::string& failure) {
    if (result != S_OK) throw Failure{kNoResult, failure};
}

ComPtr<IKTRouter> OpenRouter(const ComLibrary& library, const std::string& network) {
    if (!std::filesystem::exists(network)) throw Failure{kNoResult, "there is no file " + network};
    const std::u16string path = platform::FromNative(network);
    ComPtr<IKTRouter> router;
    Check(library.Create<ktclass::RouterFactory>()->CreateRouter(path.c_str(), router.Put()),
          network + " cannot be opened as a network");
    return router;
}

ComPtr<IKTStop> MakeStop(const ComLibrary& library, IKTFlagCreator& flags, const Place& place) {
    const ComPtr<IKTRouterPoint> point = library.Create<ktclass::Point>();
    point->put_X(place.x);
    point->put_Y(place.y);
    ComPtr<IKTFlag> flag;
    Check(flags.CreateFlag(point.Get(), flag.Put()),
          "no street lies within 250 m of " + std::string(place.text));
    ComPtr<IKTStop> stop = library.Create<ktclass::Stop>();
    stop->put_Flag(flag.Get());
    return stop;
}

/// Hours, minutes and seconds.
void PrintTime(DATE time) {
    constexpr double kFirstOfJanuary2000 = 36526;
    const double days = time < 1 ? time : time - kFirstOfJanuary2000;
    const long seconds = static_cast<long>(days * 86400 + 0.5);
    std::printf("%ld:%02ld:%02ld\n", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void PrintRoute(IKTDirections& directions) {
    double miles = 0;
    Check(directions.get_TotalLength(&miles), "the route has no length");
    DATE time = 0;
    Check(directions.get_TotalTime(&time), "the route has no time");
    std::printf("%.2f miles, ", miles);
    PrintTime(time);
}

void FindRoute(const std::string& network, const std::vector<Place>& places) {
    const ComLibrary library("libktrouter.so");
    const ComPtr<IKTRouter> router = OpenRouter(library, network);
    ComPtr<IKTFlagCreator> flags;
    Check(router->get_FlagCreator(flags.Put()), "points cannot be put on streets");
    const ComPtr<IKTStopsCollection> stops = library.Create<ktclass::StopsCollection>();
    for (const Place& place : places)
        Check(stops->Add(MakeStop(library, *flags, place).Get()), "there are too many stops");
    ComPtr<IKTDirections> directions;
    Check(router->Solve(stops.Get(), nullptr, directions.Put()), "the route cannot be computed");
    if (!directions) throw Failure{kNoResult, "there is no way between these points"};
    PrintRoute(*directions);
}

}  // namespace

int main(int count, char** arguments) {
    // What the engine tells developers is not for the users of this program.
    platform::SetDebugSink([](std::u16string_view) {});
    try {
        const std::vector<std::string_view> texts(arguments + 1, arguments + count);
        if (texts.size() < 3) throw Failure{kWrongArguments, "usage: ktroute NETWORK X,Y X,Y..."};
        std::vector<Place> places;
        for (size_t i = 1; i < texts.size(); ++i)
            places.push_back(ReadPlace(texts[i]));
        FindRoute(std::string(texts[0]), places);
        return 0;
    } catch (const Failure& failure) {
        std::fprintf(stderr, "ktroute: %s\n", failure.text.c_str());
        return failure.exitCode;
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "ktroute: %s\n", failure.what());
        return kNoResult;
    }
}
