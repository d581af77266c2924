/*
 * Gives access to the records of a block, decoding a value when it is asked for. A block makes a
 * record set for a choice of fields, and the set hands out records that it uses again where it
 * can. A record makes the object id from its position, binds a shape object to a shape column, and
 * converts the bytes of other fields by their format. Sets, records and shapes each hold a counted
 * pointer to the block, so its columns outlive them.
 */
#include "blockdb/storage/database/block.h"

#include <algorithm>

#include "blockdb/storage/database/block_set.h"
#include "framework/object/error.h"

namespace {

/// A shape of a block. Its points are fetched when they are first asked for.
class BlockShape : public CShape32I {
public:
    explicit BlockShape(CMyUnkPtr<CKTBlockI> block) : block_(std::move(block)) {}

    // The shapes must belong to the block given to the constructor, as only that reference keeps
    // the raw pointer valid. Clearing isLoaded_ stops the points of the former record from being
    // answered for this one.
    void Bind(CBlockShape32I& shapes, ShapeKind kind, uint32_t record) {
        shapes_ = &shapes;
        kind_ = kind;
        record_ = record;
        isLoaded_ = false;
    }

    ShapeKind GetKind() const override { return kind_; }
    bool GetExtent(SExtent32& extent) const override {
        return TryRun([&] { extent = shapes_->GetExtent(record_); });
    }
    uint32_t GetPartCount() const override { return static_cast<uint32_t>(Load().partEnds.size()); }
    std::span<const SPoint32> GetPart(uint32_t part) const override {
        const SShapeGeometry& geometry = Load();
        if (part >= geometry.partEnds.size()) return {};
        // Parts are stored by their ends: with ends 4 and 9, part 1 begins at point 4 and has 5
        // points.
        const uint32_t start = part == 0 ? 0 : geometry.partEnds[part - 1];
        return geometry.points.subspan(start, geometry.partEnds[part] - start);
    }

private:
    /// A shape that cannot be read has no parts.
    const SShapeGeometry& Load() const {
        if (!isLoaded_) {
            // Emptied first, so that a failed read leaves no parts of an earlier record. The
            // failure is remembered as loaded too and not tried again until the next Bind. The
            // points are a view, which is why decoded_ is a member and not a local buffer.
            geometry_ = {};
            TryRun([&] { geometry_ = shapes_->GetGeometry(record_, decoded_); });
            isLoaded_ = true;
        }
        return geometry_;
    }

    CMyUnkPtr<CKTBlockI> block_;  ///< owns the shapes
    CBlockShape32I* shapes_ = nullptr;
    ShapeKind kind_{};
    uint32_t record_ = 0;
    mutable bool isLoaded_ = false;
    mutable SShapeGeometry geometry_;
    mutable CBlockShape32I::Decoded decoded_;
};

}  // namespace

/// A record of a block. Its values are filled again when it moves on.
class CKTRecSetI::Record : public XJ::CSTRecordI {
public:
    // The size of shapes_ comes from the member fields_, since the parameter has been moved from
    // by then. The member must therefore stay declared before shapes_.
    Record(CMyUnkPtr<CKTBlockI> block, std::shared_ptr<const std::vector<uint32_t>> fields)
        : block_(std::move(block)), fields_(std::move(fields)), shapes_(fields_->size()) {
        values_.reserve(fields_->size());
        for (const uint32_t field : *fields_)
            values_.emplace_back(block_->GetHeader().GetFields()[field].format.type.GetValueType());
    }

    void SetIndex(uint32_t index) { index_ = index; }

    uint32_t GetFieldCount() const override { return static_cast<uint32_t>(fields_->size()); }
    // The position counts within the chosen fields: with fields 5 and 2, position 0 is field 5 of
    // the header. A null pointer means a bad position or a value that could not be read, while a
    // null in the data comes back as a value.
    const CRDataType* GetValue(uint32_t position) override {
        if (position >= fields_->size()) return nullptr;
        return TryRun([&] { return Read(position); }) ? &values_[position] : nullptr;
    }

private:
    bool Read(uint32_t position) {
        const uint32_t number = (*fields_)[position];
        const SFieldDefRec& field = block_->GetHeader().GetFields()[number];
        CRDataType& value = values_[position];
        if (number == block_->GetHeader().GetObjectIdField()) {
            const auto id = block_->MakeRecordId(index_);
            if (id) value.Fill<uint32_t>() = *id;
            return id.has_value();
        }
        if (field.IsShape()) return ReadShape(field, position);
        const std::optional<std::span<const std::byte>> bytes = block_->GetColumns().GetValue(field, index_);
        return bytes && field.format.format->Convert(*bytes, value);
    }

    bool ReadShape(const SFieldDefRec& field, uint32_t position) {
        CRDataType& value = values_[position];
        const std::optional<ShapeKind> kind = field.format.type.shapeKind;
        CBlockShape32I* shapes = kind ? block_->GetColumns().GetShapes(field) : nullptr;
        if (kind && !shapes) return false;
        if (!shapes || shapes->IsNull(index_)) {
            value.SetNull();
            return true;
        }
        auto& shape = value.Fill<CMyUnkPtr<CShape32I>>();
        // The shape is used again unless somebody has kept it.
        CMyUnkPtr<BlockShape>& own = shapes_[position];
        // The value gives up its reference before the count is looked at. Otherwise value and
        // shapes_ together would make 2, and the shape would never be used again. A count above 1
        // now means that a caller holds it, and its shape stays bound to the old record.
        shape.Release();
        if (!own || own.GetCounter()->GetRefCount() > 1) own = MakeCounted<BlockShape>(block_);
        own->Bind(*shapes, *kind, index_);
        shape = own;
        return true;
    }

    CMyUnkPtr<CKTBlockI> block_;
    std::shared_ptr<const std::vector<uint32_t>> fields_;
    uint32_t index_ = 0;
    std::vector<CRDataType> values_;
    std::vector<CMyUnkPtr<BlockShape>> shapes_;
};

CKTBlockI::CKTBlockI(CMyUnkPtr<CKTBlockSetI> set, std::shared_ptr<CBlockDecomp> columns, uint32_t number)
    : set_(std::move(set)), columns_(std::move(columns)), number_(number) {}

CKTBlockI::~CKTBlockI() = default;

const CCfHeaderI& CKTBlockI::GetHeader() const {
    return set_->GetDatabase().GetHeader();
}

std::optional<uint32_t> CKTBlockI::MakeRecordId(uint32_t index) const {
    return set_->GetDatabase().GetRecords().MakeId({number_, index});
}

CMyUnkPtr<CKTRecSetI> CKTBlockI::CreateRecordSet(std::span<const uint32_t> fields) {
    const uint32_t fieldCount = GetHeader().GetFieldCount();
    // Record looks the fields up in the header without a check, so numbers out of range are turned
    // away here.
    if (std::ranges::any_of(fields, [=](uint32_t field) { return field >= fieldCount; })) return {};
    return MakeCounted<CKTRecSetI>(CMyUnkPtr<CKTBlockI>(this), fields);
}

CKTRecSetI::CKTRecSetI(CMyUnkPtr<CKTBlockI> block, std::span<const uint32_t> fields)
    : block_(std::move(block)),
      fields_(std::make_shared<const std::vector<uint32_t>>(fields.begin(), fields.end())) {}

CKTRecSetI::~CKTRecSetI() = default;

CMyUnkPtr<XJ::CSTRecordI> CKTRecSetI::GetRecord(uint32_t index) {
    if (index >= GetRecordCount()) return {};
    CMyUnkPtr<Record> record = spare_.TakeSpare();
    if (!record) {
        record = MakeCounted<Record>(block_, fields_);
        spare_.Add(record);
    }
    // A spare record still has the index of its last use.
    record->SetIndex(index);
    return record;
}
