#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Long operations tell how far they are, show what they do and ask whether to stop, through a UI context that
// the caller hands in. A collection makes indicators; an operation of several steps divides one indicator
// into weighted parts and hands each step a part of it. An indicator's use ends with its destruction.

namespace XJ {

/// How far a piece of work is, within a range of its own choice. This one keeps the values and tells nobody.
class CProgressIndI {
public:
    virtual ~CProgressIndI() = default;

    uint32_t GetLow() const { return low_; }
    uint32_t GetHigh() const { return high_; }
    uint32_t GetPos() const { return pos_; }
    const std::u16string& GetText() const { return text_; }
    /// Least time between two notifications, in milliseconds.
    uint32_t GetInterval() const { return intervalMs_; }

    /// The position is held within the range.
    void SetRange(uint32_t low, uint32_t high);
    void SetPos(uint32_t position);
    void SetText(std::u16string_view text);
    void SetInterval(uint32_t milliseconds) { intervalMs_ = milliseconds; }

protected:
    // For indicators that somebody sees.
    virtual void OnRange() {}
    virtual void OnPos() {}
    virtual void OnText() {}

private:
    uint32_t low_ = 0;
    uint32_t high_ = 0;
    uint32_t pos_ = 0;
    uint32_t intervalMs_ = 300;
    std::u16string text_;
};

/// Makes indicators. Null when the work is not to begin.
class CProgressCollI {
public:
    virtual std::unique_ptr<CProgressIndI> CreateIndicator(std::u16string_view text, uint32_t low,
                                                           uint32_t high) = 0;

protected:
    ~CProgressCollI() = default;
};

}  // namespace XJ

/// Makes indicators that nobody sees.
class CNullProgressColl final : public XJ::CProgressCollI {
public:
    std::unique_ptr<XJ::CProgressIndI> CreateIndicator(std::u16string_view text, uint32_t low,
                                                       uint32_t high) override;
};

/// Divides one indicator into weighted parts. The parts' indicators report at most once in their interval
/// while they go forward; going back and reaching the end show at once. They may outlive the collection and
/// then report to nobody.
class COneProgressCollIm {
public:
    COneProgressCollIm();
    ~COneProgressCollIm();
    COneProgressCollIm(const COneProgressCollIm&) = delete;
    COneProgressCollIm& operator=(const COneProgressCollIm&) = delete;

    // Where the combined progress goes. False when the host gives no indicator. There is one part then.
    bool AttachToCollection(XJ::CProgressCollI& host);
    /// The indicator must outlive the collection.
    void AttachToIndicator(XJ::CProgressIndI& host);
    bool AttachToParentPart(COneProgressCollIm& parent, uint32_t part, std::u16string_view text);
    /// Ends the use of the host's indicator.
    void Done();

    /// Divides the whole, once: a second call is refused, as are no weights, a weight of 0 and weights too
    /// large to add up. A refusal leaves one part.
    bool SetParts(std::span<const uint32_t> weights);
    uint32_t GetPartCount() const;

    /// Null when there is no such part or its indicator is still in use.
    std::unique_ptr<XJ::CProgressIndI> CreatePartIndicator(uint32_t part, std::u16string_view text,
                                                           uint32_t low, uint32_t high);
    /// Divides a part again.
    std::unique_ptr<COneProgressCollIm> CreateSubCollection(uint32_t part, std::u16string_view text);
    void SetText(std::u16string_view text);

private:
    class PartIndicator;
    struct Whole;

    void Attach(XJ::CProgressIndI* host);

    std::shared_ptr<Whole> whole_;
    std::unique_ptr<XJ::CProgressIndI> ownHost_;
    bool canSetParts_ = true;
};
