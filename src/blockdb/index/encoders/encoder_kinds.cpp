#include "blockdb/index/encoders/encoder_kinds.h"

#include "blockdb/storage/database/field_header.h"

std::unique_ptr<CEncFormula> CreateEncoderFromParams(uint32_t /*keySizeCode*/, uint32_t /*codePage*/,
                                                     const GUID& kind, CCompStream& stream,
                                                     const CCfHeaderI& header) {
    if (kind != encoder_kinds::kNumber) return nullptr;
    const std::optional<uint32_t> field = header.FindField(stream.ReadGuid());
    if (!field) return nullptr;
    auto encoder = std::make_unique<CEncFormula>(field);
    return encoder->Parse(uR"("$Input")") ? std::move(encoder) : nullptr;
}
