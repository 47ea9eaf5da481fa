#include "TOOLPROJ/pathtext/Module/Commands.h"
#include "TOOLPROJ/pathtext/Objects/State.h"

namespace pathtext {

namespace {
struct Points {
    Fixed value;
};

class Printer {
public:
    explicit Printer(const DumpObjectParams& out) : out(out) {}

    template <class... Values> void Line(const Values&... values) const {
        (Print(values), ...);
        out.endLine();
    }

private:
    void Print(const char* text) const { out.printText(text); }
    void Print(int32_t number) const { out.printNumber(number); }
    void Print(uint32_t flags) const { out.printFlags(flags); }
    void Print(Points length) const { out.printFixed(length.value); }
    void Print(const FixedRect& rect) const {
        for (const Fixed edge : {rect.top, rect.left, rect.bottom, rect.right}) {
            out.printText(" ");
            out.printFixed(edge);
        }
    }

    const DumpObjectParams& out;
};

void DumpHeader(const Printer& out, const CurveTextData& record) {
    out.Line("*************************Pathtext Data Follows ************** ");
    out.Line("   Path is ", record.pathVisible ? " Visible." : " not Visible.");
    out.Line("   versionNumber is    :", record.versionNumber);
    out.Line("   textLength is       :", Points{record.textLength});
    out.Line("   objRect is          :", record.objRect);
    out.Line("   refOrigin is        :h= ", Points{record.refOrigin.h}, " v= ", Points{record.refOrigin.v});
    out.Line("   numOfCharacters is  :", record.numOfCharacters);
    out.Line("   numOfStyles is      :", record.numOfStyles);
    out.Line("   charArrayOffset is  :", record.charArrayOffset);
    out.Line("   firstDeletedStyle is:", record.firstDeletedStyle);
    out.Line("   removePoint is      :", record.removePoint);
    out.Line("   ObjectMoved is      :", record.ObjectMoved);
    out.Line("   offsetAlongPath is  :", Points{record.settings.offsetAlongPath});
}

void DumpElement(const Printer& out, const CurveStyleElement& element) {
    const TextStyle& style = element.style;
    out.Line("    stCount            ", element.stCount);
    out.Line("    nextDeletedStyle   ", element.nextDeletedStyle);
    out.Line("    charOffsetFromPath ", Points{element.charOffsetFromPath});
    out.Line("    stHeight  ", style.height);
    out.Line("    stAscent  ", style.ascent);
    out.Line("    stFont    ", style.font);
    out.Line("    stFace    ", style.face);
    out.Line("    stSize    ", Points{style.Size()});
    out.Line("    InkIndex  ", style.fill.value);
    out.Line("    KernVal   ", Points{style.kerning});
    out.Line("    HScale    ", uint32_t(style.scaleV) << 16 | style.scaleH);
    out.Line("    VScale    ", uint32_t(style.scaleVDenominator) << 16 | style.scaleHDenominator);
    out.Line("    BaseLine  ", Points{style.baselineShift});
    out.Line("    ExtendedStyles ", style.flags);
    out.Line("    Exp1      ", uint32_t(style.linkId));
    out.Line("    StyleIndex     ", style.typeStyle.value);
    out.Line("    StylesOveride  ", style.typeStyleMask);
    out.Line("    FrameInkIndex   ", style.frameColor.value);
    out.Line("    FrameStyleIndex ", style.frameLineStyle.value);
}

void DumpCharacter(const Printer& out, const CurveCharacter& character) {
    out.Line("    styleIndex    ", character.styleIndex);
    out.Line("    txt           ", std::string(1, char(character.txt)).c_str());
    out.Line("    count         ", character.count);
    out.Line("    theLoc        H=", Points{character.theLoc.h}, " V= ", Points{character.theLoc.v});
    out.Line("    center        H=", Points{character.center.h}, " V= ", Points{character.center.v});
    out.Line("    encBox        ", character.encBox);
    out.Line("    realDescent   ", Points{character.realDescent});
    out.Line("    descent       ", Points{character.descent});
    out.Line("    height        ", Points{character.height});
    out.Line("    charLen       ", Points{character.charLen});
}
} // namespace

void DumpObject(const DumpObjectParams& params) {
    const Printer out(params);
    const CurveTextData& record = *CurveText(params.object);
    DumpHeader(out, record);
    out.Line("*************************Curve DEElemet Table ************** ");
    for (int32_t i = 0; i < record.charArrayOffset; ++i) {
        out.Line("    ****** Element ", i);
        DumpElement(out, record.Styles()[i]);
    }
    out.Line("*************************Curve Character Table ************** ");
    for (int32_t i = 0; i < record.numOfCharacters; ++i) {
        out.Line("    ****** Character ", i);
        DumpCharacter(out, record.Characters()[i]);
    }
}

} // namespace pathtext
