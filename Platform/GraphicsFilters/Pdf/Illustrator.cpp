// Illustrator files of other programs name the procedures of that program and define none of them.
#include "Platform/GraphicsFilters/Pdf/Illustrator.h"

#include "Platform/GraphicsFilters/Pdf/Comments.h"
#include "Platform/GraphicsFilters/Support/IllustratorOperators.h"

#include <sstream>

namespace filters {
namespace {
// What only a file that stands alone may do: clear the stack, since the number of operands differs from
// version to version, and answer for every name that is unknown. Names of procedure sets give a set that
// begins with the operators, and others are passed over. A gradient is [whether it is round, [place red green
// blue] ...].
constexpr char kReadingOperators[] =
    R"(/procset 2 dict dup begin /initialize {clear Orvane_operators begin} def /terminate {clear} def end def
/leftOut 20 dict def
/leaveOut {leftOut 1 index known not {leftOut 1 index 0 put (Left out: ) print dup =} if clear} bind def
errordict /undefined {dup 128 string cvs (Adobe_) anchorsearch {pop pop pop //procset}
{pop //Orvane_operators begin leaveOut end} ifelse} put
[/A /Ap /Ar /AE /ATE /D /i /O /R /XP /Xs /XW /Xt /Xu /XU /Xd /XD /Xm /Xy /Xb /XB /Xw /XN /Tk /TK /TA /TC /Tc /TW /Tw
/Ti /Tq /Th /TY /Ty /Np /u /U /Bn /Bh /Bm /Bc /Bb /Pb /Pn /Pc /PB /TX /annotatepage /E] {{clear} def} forall
/Xa {3 setFill clear} def /XA {3 setPen clear} def /Xk /Xx load def /XK /XX load def
/p {clear 0.5 g /patterns leaveOut} def /P {clear 0.5 G /patterns leaveOut} def /@ {} def /& {} def

/stretchOnce /Tz load def /Tz {count 1 gt {pop} if stretchOnce} def
/Tj /Tx load def /T* {/breaks true def} def
/Tm {endLine page setmatrix 6 array astore concat /height 0 def} def
/Td {endLine translate /height 0 def} def
/withLetters {letters 256 array copy exch /code 0 def {dup type /integertype eq {/code exch def}
{1 index exch code exch put /code code 1 add def} ifelse} forall} def
/TE {counttomark array astore exch pop withLetters /letters exch def} def
/TZ {pop pop pop /old exch def /new exch def counttomark array astore exch pop
withLetters fonts new 3 -1 roll old exch encoded put} def

/gradients 50 dict def
/light {4 1 roll 3 {3 index add 1 exch sub dup 0 lt {pop 0} if 3 1 roll} repeat 4 -1 roll pop} def
/lights [{aload pop dup dup} {aload pop light} {4 3 getinterval aload pop} {aload pop spotInks pop light}
{4 3 getinterval aload pop}] def
/Bd {pop /isRound exch 1 eq def /gradientName exch def} def
/BD {counttomark array astore /stops exch def clear /list [] def
{stops length 4 lt {exit} if /last stops length 3 sub def /kind stops last get def
/from last [1 4 7 6 10] kind get sub def
/list [[stops last 2 add get 100 div stops from last from sub getinterval lights kind get exec] list aload pop] def
/stops stops 0 from getinterval def} loop
list length 0 gt {list 0 get 0 get list dup length 1 sub get 0 get gt
{/list [list length 1 sub -1 0 {list exch get} for] def} if gradients gradientName [isRound list] put} if} def
/colourOf {1 3 getinterval} def
/rampOf {/list exch def <</FunctionType 3 /Domain [list 0 get 0 get list dup length 1 sub get 0 get]
/Functions [0 1 list length 2 sub {/at exch def
<</FunctionType 2 /Domain [0 1] /N 1 /C0 list at get colourOf /C1 list at 1 add get colourOf>>} for]
/Bounds [1 1 list length 2 sub {list exch get 0 get} for] /Encode [list length 1 sub {0 1} repeat]>>} def
/Bg {6 array astore /warp exch def /reach exch def /turn exch def /startY exch def /startX exch def
gradients exch 2 copy known {get aload pop /list exch def /isRound exch def
list 0 get colourOf aload pop 3 setFill
list length 1 gt reach 0 gt and {/gradient [warp /concat cvx startX startY /translate cvx turn /rotate cvx
<</ShadingType isRound {3} {2} ifelse /ColorSpace /DeviceRGB /Extend [true true] /Function list rampOf
/Coords isRound {[0 0 0 0 0 reach]} {[0 0 reach 0]} ifelse>> /shfill cvx] cvx def} if} if clear} def
/BB {/edge exch def {currentpoint} stopped not {inFill edge 1 gt {closepath} if edge 0 gt {inPen} if newpath} if clear} def
end
)";

struct Board {
    double left = 0, bottom = 0, width = 0, height = 0;
};

// Its centre is that of the template's box. Old files have none, and show what is drawn.
Board BoardOf(std::string_view file) {
    const auto read = [&](const char* name, auto&... numbers) {
        std::istringstream in{std::string(CommentOf(file, name))};
        return bool((in >> ... >> numbers));
    };
    Board board;
    double right = 0, top = 0;
    if (read("%AI5_ArtSize:", board.width, board.height)) {
        double left = 0, bottom = 0;
        if (read("%AI3_TemplateBox:", left, bottom, right, top)) {
            board.left = (left + right - board.width) / 2;
            board.bottom = (bottom + top - board.height) / 2;
        }
    } else if (read("%%BoundingBox:", board.left, board.bottom, right, top)) {
        board.width = right - board.left;
        board.height = top - board.bottom;
    }
    return board;
}
} // namespace

std::string IllustratorProlog(std::string_view file) {
    const auto names = [&](std::string_view comment) {
        const size_t at = file.find(comment);
        return at != std::string_view::npos && file.substr(at + comment.size(), 8).find("Adobe") < 8;
    };
    if (!names("%%IncludeResource: procset") && !names("%%IncludeProcSet:")) return "";
    std::ostringstream prolog;
    prolog << "%!PS\n" << kIllustratorOperators << kReadingOperators;
    if (const Board board = BoardOf(file); board.width > 0 && board.height > 0)
        prolog << "<</PageSize [" << board.width << " " << board.height << "]>> setpagedevice " << -board.left
               << " " << -board.bottom << " translate\n";
    return std::move(prolog).str();
}

} // namespace filters
