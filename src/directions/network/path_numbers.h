#pragma once

#include <optional>

#include "directions/network/computed_numbers.h"

/// An attribute of numbers that are found along the path. Elements for which there is none get `none`.
class CPathNumbers : public CAttributeEvalI {
public:
    double GetDouble(uint32_t element) final { return numbers_.GetDouble(element); }
    int32_t GetLong(uint32_t element) final { return numbers_.GetLong(element); }
    std::u16string_view GetString(uint32_t element) final { return numbers_.GetString(element); }
    void Bind(const CPathI& path) override {
        path_ = &path;
        numbers_.Bind(path);
    }
    void Reset() override {
        path_ = nullptr;
        numbers_.Reset();
    }

protected:
    explicit CPathNumbers(int32_t none)
        : numbers_([this, none](uint32_t element) {
              return path_ ? FindNumber(*path_, element).value_or(none) : none;
          }) {}

private:
    /// The element need not be on the path.
    virtual std::optional<int32_t> FindNumber(const CPathI& path, uint32_t element) = 0;

    const CPathI* path_ = nullptr;
    CAttributeEvalFloat numbers_;
};
