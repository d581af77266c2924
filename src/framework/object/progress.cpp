#include "framework/object/progress.h"

#include <algorithm>
#include <limits>

#include "platform/clock.h"

namespace XJ {

void CProgressIndI::SetRange(uint32_t low, uint32_t high) {
    low_ = low;
    high_ = std::max(low, high);
    pos_ = std::clamp(pos_, low_, high_);
    OnRange();
}

void CProgressIndI::SetPos(uint32_t position) {
    pos_ = std::clamp(position, low_, high_);
    OnPos();
}

void CProgressIndI::SetText(std::u16string_view text) {
    text_ = text;
    OnText();
}

}  // namespace XJ

std::unique_ptr<XJ::CProgressIndI> CNullProgressColl::CreateIndicator(std::u16string_view text, uint32_t low,
                                                                      uint32_t high) {
    auto indicator = std::make_unique<XJ::CProgressIndI>();
    indicator->SetRange(low, high);
    indicator->SetText(text);
    return indicator;
}

/// What the collection shares with the indicators of its parts.
struct COneProgressCollIm::Whole {
    struct Part {
        uint32_t start;
        uint32_t end;
        bool hasIndicator = false;
    };

    XJ::CProgressIndI* host = nullptr;  ///< null once the collection is done
    std::vector<Part> parts{{0, 100}};
};

class COneProgressCollIm::PartIndicator final : public XJ::CProgressIndI {
public:
    PartIndicator(std::shared_ptr<Whole> whole, uint32_t part) : whole_(std::move(whole)), part_(part) {
        Part().hasIndicator = true;
    }
    ~PartIndicator() override { Part().hasIndicator = false; }

private:
    Whole::Part& Part() const { return whole_->parts[part_]; }

    void OnText() override {
        if (whole_->host) whole_->host->SetText(GetText());
    }
    void OnRange() override { Report(); }
    void OnPos() override {
        const bool isBack = GetPos() < lastPos_;
        const bool isEnd = GetPos() == GetHigh();
        if (isBack || isEnd || platform::TickCount() - lastTimeMs_ >= GetInterval()) Report();
    }

    void Report() {
        lastPos_ = GetPos();
        lastTimeMs_ = platform::TickCount();
        if (!whole_->host) return;
        const uint64_t range = GetHigh() - GetLow();
        const uint64_t done = GetPos() - GetLow();
        const uint64_t share = range == 0 ? 0 : (Part().end - Part().start) * done / range;
        whole_->host->SetPos(Part().start + static_cast<uint32_t>(share));
    }

    std::shared_ptr<Whole> whole_;
    uint32_t part_;
    uint32_t lastPos_ = 0;
    uint32_t lastTimeMs_ = 0;
};

COneProgressCollIm::COneProgressCollIm() : whole_(std::make_shared<Whole>()) {}

COneProgressCollIm::~COneProgressCollIm() {
    Done();
}

void COneProgressCollIm::Done() {
    whole_->host = nullptr;
    ownHost_.reset();
}

void COneProgressCollIm::Attach(XJ::CProgressIndI* host) {
    whole_->host = nullptr;
    whole_ = std::make_shared<Whole>();
    whole_->host = host;
    if (host) host->SetInterval(0);
}

bool COneProgressCollIm::AttachToCollection(XJ::CProgressCollI& host) {
    ownHost_ = host.CreateIndicator({}, 0, 100);
    Attach(ownHost_.get());
    return ownHost_ != nullptr;
}

void COneProgressCollIm::AttachToIndicator(XJ::CProgressIndI& host) {
    host.SetRange(0, 100);
    Attach(&host);
    ownHost_.reset();
}

bool COneProgressCollIm::AttachToParentPart(COneProgressCollIm& parent, uint32_t part,
                                            std::u16string_view text) {
    ownHost_ = parent.CreatePartIndicator(part, text, 0, 100);
    Attach(ownHost_.get());
    return ownHost_ != nullptr;
}

bool COneProgressCollIm::SetParts(std::span<const uint32_t> weights) {
    if (!canSetParts_) return false;
    canSetParts_ = false;
    std::vector<Whole::Part> parts;
    uint64_t sum = 0;
    for (const uint32_t weight : weights) {
        const uint64_t end = sum + weight;
        if (weight == 0 || end > std::numeric_limits<uint32_t>::max()) return false;
        parts.push_back({static_cast<uint32_t>(sum), static_cast<uint32_t>(end - 1)});
        sum = end;
    }
    if (parts.empty()) return false;
    Attach(whole_->host);  // an indicator of the old part reports to nobody from now on
    whole_->parts = std::move(parts);
    if (whole_->host) whole_->host->SetRange(0, static_cast<uint32_t>(sum - 1));
    return true;
}

uint32_t COneProgressCollIm::GetPartCount() const {
    return static_cast<uint32_t>(whole_->parts.size());
}

std::unique_ptr<XJ::CProgressIndI> COneProgressCollIm::CreatePartIndicator(uint32_t part,
                                                                           std::u16string_view text,
                                                                           uint32_t low, uint32_t high) {
    if (part >= GetPartCount() || whole_->parts[part].hasIndicator) return nullptr;
    auto indicator = std::make_unique<PartIndicator>(whole_, part);
    indicator->SetText(text);
    indicator->SetRange(low, high);
    return indicator;
}

std::unique_ptr<COneProgressCollIm> COneProgressCollIm::CreateSubCollection(uint32_t part,
                                                                            std::u16string_view text) {
    auto collection = std::make_unique<COneProgressCollIm>();
    return collection->AttachToParentPart(*this, part, text) ? std::move(collection) : nullptr;
}

void COneProgressCollIm::SetText(std::u16string_view text) {
    if (whole_->host) whole_->host->SetText(text);
}
