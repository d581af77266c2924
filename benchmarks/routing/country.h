#pragma once

#include <filesystem>
#include <string>

#include <benchmark/benchmark.h>
#include <unistd.h>

#include "network/writer/dataset_writer.h"
#include "platform/paths.h"

/// The dataset of a country with a million streets, written once.
class Country {
public:
    static constexpr int kColumns = 700;
    static constexpr int kRows = 715;
    static constexpr double kCell = 1.0 / 128;

    static const Country& Get() {
        static const Country country;
        return country;
    }
    Country(const Country&) = delete;
    Country& operator=(const Country&) = delete;

    std::u16string GetPath(const char* file) const { return platform::FromNative(folder_ / file); }

private:
    Country()
        : folder_(std::filesystem::temp_directory_path() /
                  ("country-benchmark-" + std::to_string(getpid()))) {
        std::filesystem::create_directories(folder_);
        writer::WriteDataset(folder_, {writer::NumberNetwork(writer::MakeGrid(kColumns, kRows, 1))});
    }
    ~Country() { std::filesystem::remove_all(folder_); }

    std::filesystem::path folder_;
};
