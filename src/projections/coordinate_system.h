#pragma once

#include <optional>
#include <span>

#include "framework/files/core_file.h"
#include "framework/object/counted.h"
#include "framework/util/connect_source.h"
#include "projections/transform.h"

class CGeographicCS;
struct SPrjDescription;

/// How the coordinates of a dataset relate to the earth. There are three sorts: geographic, projected, and
/// unknown, the placeholder for a projection that the system does not have.
///
/// Conversions change coordinates in place: forward from degrees (longitudes from Greenwich) into the system,
/// inverse back. They answer false when there is no proper result.
class CProjectionI {
public:
    CProjectionI& operator=(const CProjectionI&) = delete;
    virtual CMyUnknownI* GetUnknown() = 0;

    bool ForwardPoint(SGeoPoint& point) const { return ForwardPoints({&point, 1}); }
    bool ForwardPoints(std::span<SGeoPoint> points) const { return Kernel().ForwardPoints(points); }
    bool ForwardExtent(SGeoExtent& extent) const { return Kernel().ForwardExtent(extent); }
    bool InversePoint(SGeoPoint& point) const { return InversePoints({&point, 1}); }
    bool InversePoints(std::span<SGeoPoint> points) const { return Kernel().InversePoints(points); }
    bool InverseExtent(SGeoExtent& extent) const { return Kernel().InverseExtent(extent); }

    /// The distance in the system's unit. A geographic system measures along great circles and takes degrees,
    /// whatever its unit; the others measure in the plane. None for coordinates that are no numbers.
    std::optional<double> GetDistance(const SGeoPoint& a, const SGeoPoint& b) const;

    const CProjectionClass& GetClass() const { return transform_.GetClass(); }
    CPrjTransformI& GetTransform() { return transform_; }
    const CPrjTransformI& GetTransform() const { return transform_; }
    bool IsGeographic() const { return !transform_.IsProjected(); }
    bool IsUnknown() const { return transform_.GetKindCode() == kUnknownProjection; }

    /// A geographic system itself, or the one that a projected system is built on; empty for an unknown one.
    virtual CMyUnkPtr<CGeographicCS> GetGeographicCS() = 0;
    /// Null for an unknown system.
    virtual const SDatumRow* GetDatum() const = 0;
    /// False for an unknown system.
    bool SetDatum(const SDatumRow& datum);

    /// None for an unknown system.
    std::optional<SUnitInfo> GetUnit() const;
    bool SetUnitCode(uint32_t code) { return transform_.SetUnitCode(code); }

    /// A system of its own with the same values.
    virtual CMyUnkPtr<CProjectionI> Clone() const = 0;
    /// Whether the coordinates of both mean the same places.
    virtual bool IsEqual(const CProjectionI& other) const;

    /// Writes the system's record, without the class name that archives have in front of it. Throws what the
    /// archive reports.
    virtual void Save(XJ::CCoreSaveArcI& archive) const = 0;

protected:
    explicit CProjectionI(const CPrjTransformI& transform) : transform_(transform) {}
    CProjectionI(const CProjectionI&) = default;
    ~CProjectionI() = default;

private:
    const TransformKernel& Kernel() const { return transform_.GetKernel(); }

    CPrjTransformI transform_;
};

/// The placeholder: coordinates pass unchanged, and nobody knows their unit.
class CUnknownCS : public CProjectionI {
public:
    CUnknownCS();

    CMyUnkPtr<CGeographicCS> GetGeographicCS() override { return {}; }
    const SDatumRow* GetDatum() const override { return nullptr; }
    CMyUnkPtr<CProjectionI> Clone() const override { return MakeCounted<CUnknownCS>(); }
    void Save(XJ::CCoreSaveArcI& archive) const override;

protected:
    ~CUnknownCS() = default;
};

class CBaseProjectedCS;

/// Longitude and latitude on a datum.
class CGeographicCS : public CProjectionI {
public:
    /// Degrees from Greenwich, unless told otherwise.
    explicit CGeographicCS(const SDatumRow& datum, double primeMeridian = 0.0,
                           const SUnitInfo& unit = SUnitInfo(kDegree));
    CGeographicCS(const CGeographicCS& other) : CProjectionI(other), datum_(other.datum_) {}

    CMyUnkPtr<CGeographicCS> GetGeographicCS() override { return CMyUnkPtr<CGeographicCS>(this); }
    const SDatumRow* GetDatum() const override { return datum_; }
    CMyUnkPtr<CProjectionI> Clone() const override { return MakeCounted<CGeographicCS>(*this); }
    bool IsEqual(const CProjectionI& other) const override;
    void Save(XJ::CCoreSaveArcI& archive) const override;

protected:
    ~CGeographicCS() = default;

private:
    friend class CProjectionI;
    friend class CBaseProjectedCS;

    const SDatumRow* datum_;
    CConnectSource<CBaseProjectedCS> datumChanged_;
};

/// A map of one of the three projections. It is built on a geographic system of its own and follows that
/// system's datum.
class CBaseProjectedCS : public CProjectionI {
public:
    CBaseProjectedCS(const CProjectionClass& projectionClass, const ParamValues& values,
                     const SUnitInfo& unit, CMyUnkPtr<CGeographicCS> base);
    CBaseProjectedCS(const CBaseProjectedCS& other);

    CMyUnkPtr<CGeographicCS> GetGeographicCS() override { return base_; }
    const SDatumRow* GetDatum() const override { return base_->GetDatum(); }
    CMyUnkPtr<CProjectionI> Clone() const override { return MakeCounted<CBaseProjectedCS>(*this); }
    bool IsEqual(const CProjectionI& other) const override;
    void Save(XJ::CCoreSaveArcI& archive) const override;

    void OnDatumChanged() { GetTransform().SetSpheroid(GetDatum()->GetSpheroid()); }

protected:
    ~CBaseProjectedCS() = default;

private:
    CMyUnkPtr<CGeographicCS> base_;
    CConnectSink<CBaseProjectedCS> sink_{this};
};

/// A map in miles that suits an area given in degrees; for the geographic kind a system in degrees. Throws
/// CNotSupportedException for a kind of which no system can be built, kXJUnexpected for an area not on the
/// earth.
CMyUnkPtr<CProjectionI> CreateCSForArea(ProjectionKind kind, const SGeoExtent& area, const SDatumRow& datum);

/// Throws when the system does not have what the description names.
CMyUnkPtr<CProjectionI> CreateCSFromDescription(const SPrjDescription& description);

SCSUnitInfo GetCSUnitInfo(const CProjectionI& system);
