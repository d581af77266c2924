#pragma once

#include <cstdint>
#include <memory>

#include "blockdb/storage/database/field_format.h"

// How stored numbers become values: whole ones and doubles, dates, and numbers spelled as text.

std::unique_ptr<CFieldFormat> MakeNumberFormat(const SIntegerParameters& number, Generation generation);
std::unique_ptr<CFieldFormat> MakeNumberFormat(const SFloatParameters& number, Generation generation);
std::unique_ptr<CFieldFormat> MakeDateFormat(const SIntegerParameters& date);
std::unique_ptr<CFieldFormat> MakeTextNumberFormat(const SIntegerParameters& number, uint32_t codePage);
std::unique_ptr<CFieldFormat> MakeTextNumberFormat(const SFloatParameters& number, uint32_t codePage);

/// Turns an integer field of the second generation into one of 64 bits, whose values are decimal numbers.
void WidenIntegerFormat(SFieldFormatDesc& field);
