/*
 * Measures a formula that finds a row of a second table by its number: the first look-up with the
 * memory it leaves in use, and then the later ones. The second table stores no rows but computes
 * each when it is asked for, so its own data adds nothing to the memory figure. Both benchmarks
 * get their formula from CompileLookup, which makes a new table each time.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "values/formulas/formula_field.h"

// A formula that takes a value for each street from another table, such as its measured speed, finds it there
// by the street's number. It may not copy that table to do so.

namespace {

// Has to be a multiple of the block size, since the block count is a plain division and each block
// reports itself full: 2,000,000 / 5000 = 400 blocks.
constexpr uint32_t kRows = 2'000'000;
constexpr uint32_t kRowsInBlock = 5000;

/// The fields asked for of one row: its number, then its speed.
class SpeedRow : public XJ::CSTRecordI {
public:
    // The product wraps round in 32 bits for high rows, which is well defined for unsigned numbers
    // and still leaves speeds from 0 to 119. Row 1 has 7919 % 120 = 119.
    explicit SpeedRow(uint32_t row) : values_{row, static_cast<double>(row * 7919 % 120)} {}

    uint32_t GetFieldCount() const override { return 2; }
    const CRDataType* GetValue(uint32_t position) override { return &values_[position]; }

private:
    CRDataType values_[2];
};

class SpeedBlock : public CCommonDatabaseBlockI {
public:
    explicit SpeedBlock(uint32_t firstRow) : firstRow_(firstRow) {}

    uint32_t GetRecordCount() const override { return kRowsInBlock; }
    CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) override {
        return MakeCounted<SpeedRow>(firstRow_ + index);
    }

private:
    uint32_t firstRow_;
};

class SpeedTable : public CCommonDatabaseI {
public:
    uint32_t GetFieldCount() const override { return 2; }
    std::optional<CAttField> GetFieldInfo(uint32_t field) const override {
        return field == 0 ? CAttField{u"Street", 0, {.type = CDFieldType::UINT32}}
                          : CAttField{u"Speed", 1, {.type = CDFieldType::FLOAT64}};
    }
    uint32_t GetBlockCount() const override { return kRows / kRowsInBlock; }
    bool IsBlockValid(uint32_t) const override { return true; }
    // The list of wanted fields is ignored: rows have the number at position 0 and the speed at 1
    // whatever is asked for.
    CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t>) override {
        return MakeCounted<SpeedBlock>(block * kRowsInBlock);
    }
    void ReleaseCaches() override {}
    uint32_t GetRecordCount() const override { return kRows; }
    // The reverse of CrackRecordID: block 399 and index 4999 make 1,999,999, the last row.
    std::optional<uint32_t> MakeRecordID(SRecordPlace place) const override {
        return place.block * kRowsInBlock + place.index;
    }
    std::optional<SRecordPlace> CrackRecordID(uint32_t id) const override {
        return SRecordPlace{id / kRowsInBlock, id % kRowsInBlock};
    }
};

class Street final : public XJ::CSTRecordI {
public:
    uint32_t GetFieldCount() const override { return 1; }
    const CRDataType* GetValue(uint32_t) override { return &number; }
    CMyUnknownI* GetUnknown() override { return nullptr; }

    CRDataType number;
};

std::optional<CFormulaFieldI> CompileLookup() {
    CFormulaFieldFactory formulas{.tableName = u"Streets",
                                  .fields = {{u"Number", 0, {.type = CDFieldType::UINT32}}},
                                  .attributes = {},
                                  .otherTables = {{u"Speeds", MakeCounted<SpeedTable>()}},
                                  .lineLength = {}};
    return formulas.Compile(FormulaKind::number, u"Speeds.Speed WHERE Speeds.Street = Streets.Number");
}

/// The first look-up of a street at the end of the table, and the memory that is held after it.
void FirstLookup(benchmark::State& state) {
    for (auto _ : state) {
        // Large allocations may be mapped by themselves and are then counted in hblkhd rather than
        // uordblks, so both are added. The second reading comes while the formula is still alive
        // and includes what it keeps.
        const size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
        std::optional<CFormulaFieldI> speed = CompileLookup();
        Street street;
        street.number = kRows - 1;
        CRDataType room;
        benchmark::DoNotOptimize(speed->Evaluate(street, speed->GetFields(), room));
        state.counters["MB"] = static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd - before) / 1e6;
    }
}
BENCHMARK(FirstLookup)->Unit(benchmark::kMillisecond);

void LaterLookups(benchmark::State& state) {
    std::optional<CFormulaFieldI> speed = CompileLookup();
    Street street;
    CRDataType room;
    uint32_t number = kRows - 1;
    const auto lookUp = [&] {
        street.number = number;
        benchmark::DoNotOptimize(speed->Evaluate(street, speed->GetFields(), room));
        // The step shares no factor with the number of rows, so every row comes up once before one
        // repeats, and neighbours in time lie far apart: 1,999,999, then 1,234,566, then 469,133.
        number = (number + 1'234'567) % kRows;
    };
    // Keeps the cost of the first look-up out of the timed loop.
    lookUp();
    for (auto _ : state)
        lookUp();
}
BENCHMARK(LaterLookups);

}  // namespace
