#include "blockdb/index/encoders/key_formula.h"

#include <algorithm>

#include "framework/object/error.h"

bool CEncFormula::AddKeys(const CRDataType& value, std::vector<uint64_t>& keys) {
    return parameters_.size() == 1 && parameters_.front().SetValue(value) && AddResults(keys);
}

std::optional<std::vector<uint64_t>> CEncFormula::CalcKeys(const ParameterSource& parameters) {
    std::vector<uint64_t> keys;
    if (!SetParameters(parameters) || !AddResults(keys)) return std::nullopt;
    std::ranges::sort(keys);
    const auto repeated = std::ranges::unique(keys);
    keys.erase(repeated.begin(), repeated.end());
    return keys;
}

bool CEncFormula::AddResults(std::vector<uint64_t>& keys) {
    if (!fields_.empty()) return false;  // only a record has values for them
    std::optional<int64_t> key = Evaluate();
    if (!key) return false;
    for (; key; key = EvaluateNext())
        keys.push_back(static_cast<uint64_t>(*key));
    return true;
}

expressions::SOperandValue CEncFormula::EvalFunction(const CToken&, Operands) {
    ThrowNotSupportedException();
}
