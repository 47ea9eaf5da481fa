#pragma once

#include "TOOLPROJ/IMPORT/Records/Import.h"

#include <optional>

namespace import {

// Makes a page of each slide. The pictures of a slide become layers, and those of templates are shared by the
// pages that use them. Until the stream says that it is a presentation, it is read nearly as any other.
class CPowerPointImp : public CImport {
public:
    CPowerPointImp();

    int32_t DispatchRecord(int32_t code, const Record& record, int32_t table) override;

    void HandleApplicationDataCode(const Record& record) override { OnPresentationEscape(record); }
    void HandleBeginPicture(const Record& record) override { OnSlidePicture(record); }
    void SetUpPageFromExtent(const Record& record) override { OnSlideExtent(record); }
    void HandleEndPicture(const Record& record) override { OnSlideSegmentEnd(record); }
    void HandleEndMetafile(const Record&) override { OnPresentationEnd(); }
    void HandleClipIndicator(const Record&) override { SetClipIndicator(0); }
    void EndPicture() override;
    void AddTextChars(std::string characters) override { AddPresentationText(characters); }

private:
    struct CSlideRecord {
        CSlideRecord(const Record& record, size_t start);

        int16_t layout;
        int16_t timing;          // seconds, -1 for none
        int16_t usedTemplate;    // 0 for none
        int16_t definedTemplate; // 0 or less for none
        uint8_t templateFlags;
        std::string name;
        PageRef page;
    };
    using CSlideTemplate = std::vector<LayerRef>;

    void OnPresentationEscape(const Record& record);
    void OnSlideRecord(CSlideRecord slide);
    void OnSlidePicture(const Record& record);
    void OnSlideExtent(const Record& record);
    void OnSlideSegmentEnd(const Record& record);
    void OnPresentationEnd();
    void AddTemplateLayers(const CSlideRecord& slide);
    void ScaleSlideLayers() const;
    void AddPresentationText(const std::string& given);

    // The current slide, unless that is the background.
    const CSlideRecord* OrdinarySlide() const;

    std::map<int32_t, CSlideTemplate> templates;
    std::optional<CSlideRecord> currentSlide;
    PageRef backgroundPage;
    Fixed pageWidth = 0, pageHeight = 0;
    DoublePoint slideExtent;
    std::vector<LayerRef> slideLayers;
    bool recordsEnabled = true;
    bool isPresentation = false;
};

} // namespace import
