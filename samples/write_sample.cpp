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
        std::filesystem::create_directories(arguments[2]);
        // Its author may have changed the style since the last time.
        writer::WriteDataset(arguments[2], {writer::NumberNetwork(network)}, true);
        // Tests want streets measured on a plain map, by which flags would lie up to 43 m off here.
        writer::InsertText(std::filesystem::path(arguments[2]) / "city.rni", "[General]\r\n",
                           "DistanceVersion=2\r\n");
        return 0;
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "write_sample: %s\n", failure.what());
        return 1;
    }
}
