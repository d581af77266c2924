/*
 * Writes a grid dataset into a temporary folder at the first call of Get and hands out paths to
 * its files; all benchmarks of a program share that one folder.
 */
#pragma once

#include <string>

#include "network/writer/dataset_writer.h"
#include "support/temporary_folder.h"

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

    std::u16string GetPath(const char* file) const { return folder_.Path(file); }

private:
    Country() {
        writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(writer::MakeGrid(kColumns, kRows, 1))});
    }

    TemporaryFolder folder_{};
};
