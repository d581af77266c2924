// Writes the routing dataset of a street network: write_sample liechtenstein.net FOLDER

#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>

#include "network/writer/dataset_writer.h"
#include "network/writer/directions_tables.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: write_sample NETWORK FOLDER\n", stderr);
        return 2;
    }
    try {
        std::ifstream file(arguments[1]);
        if (!file) throw std::runtime_error(std::string(arguments[1]) + " cannot be read");
        const std::string text{std::istreambuf_iterator<char>(file), {}};
        const writer::Network network = writer::ReadNetwork(text);
        if (network.streets.empty()) throw std::runtime_error(std::string(arguments[1]) + " has no streets");
        const std::filesystem::path folder = arguments[2];
        std::filesystem::create_directories(folder);
        const bool isNew = !std::filesystem::exists(folder / "city.rni");
        // Its author may have changed the settings since the last time.
        writer::WriteDataset(folder, {writer::NumberNetwork(network)}, true);
        // Tests want streets measured on a plain map, by which flags here would have other positions than by
        // city.rs.
        if (isNew) writer::InsertText(folder / "city.rni", "[General]\r\n", "DistanceVersion=2\r\n");
        return 0;
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "write_sample: %s\n", failure.what());
        return 1;
    }
}
