/*
 * Declares the factory for the format that converts stored text fields.
 */
#pragma once

#include <cstdint>
#include <memory>

#include "blockdb/storage/database/field_format.h"

std::unique_ptr<CFieldFormat> MakeTextFormat(const STextParameters& params, uint32_t codePage);
