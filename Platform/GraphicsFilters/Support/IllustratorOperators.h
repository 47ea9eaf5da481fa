// The published operators of Illustrator files, in PostScript: written files begin with them, and files of
// other programs, which only name them, are read with them. They are left in the open dictionary
// Orvane_operators.
#pragma once

namespace filters {

// Within a compound path (*u ... *U) the painting waits for the end, and a clip (W) for the path's. A line of
// text is gathered until it ends, since its alignment needs its width. Layers are told to PDF writers.
constexpr char kIllustratorOperators[] = R"(/Orvane_operators 200 dict def Orvane_operators begin
/m /moveto load def /L /lineto load def /l /lineto load def /C /curveto load def /c /curveto load def
/v {currentpoint 6 2 roll curveto} def /V /v load def /y {2 copy curveto} def /Y /y load def
/h /closepath load def /H {} def /q /gsave load def /Q /grestore load def
/w /setlinewidth load def /J /setlinecap load def /j /setlinejoin load def /M /setmiterlimit load def
/d /setdash load def

/fillInk [0] def /penInk [0] def /gradient null def
/setFill {array astore /fillInk exch def /gradient null def} def
/setPen {array astore /penInk exch def} def
/tint {exch pop 1 exch sub /amount exch def} def
/spotInks {tint 4 {amount mul 4 1 roll} repeat 4} def
/spotLight {tint 3 {1 exch sub amount mul 1 exch sub 3 1 roll} repeat 3} def
/spot {0 eq {spotInks} {spotLight} ifelse} def
/g {1 setFill} def /k {4 setFill} def /Xa {3 setFill} def /x {spotInks setFill} def /Xx {spot setFill} def
/G {1 setPen} def /K {4 setPen} def /XA {3 setPen} def /X {spotInks setPen} def /XX {spot setPen} def
/ink {aload length dup 1 eq {pop setgray} {3 eq {setrgbcolor} {setcmykcolor} ifelse} ifelse} def

/compound false def /clips false def /evenOdd false def
/XR {1 eq /evenOdd exch def} def /W {/clips true def} def
/clipNow {evenOdd {eoclip} {clip} ifelse} def
/inFill {gsave /gradient load null eq {fillInk ink evenOdd {eofill} {fill} ifelse}
{clipNow gradient} ifelse grestore} def
/inPen {gsave penInk ink stroke grestore} def
/finish {exec clips {clipNow /clips false def} if newpath} def
/paint {compound {/later exch def} {finish} ifelse} def /later {} def
/*u {/compound true def} def /*U {/compound false def /later load finish} def
/F {{inFill} paint} def /S {{inPen} paint} def /B {{inFill inPen} paint} def /N {{} paint} def
/f {closepath F} def /s {closepath S} def /b {closepath B} def /n {closepath N} def

/letters ISOLatin1Encoding 256 array copy def
letters 39 /quotesingle put letters 45 /hyphen put letters 96 /grave put
letters 128 [/Euro /space /quotesinglbase /florin /quotedblbase /ellipsis /dagger /daggerdbl
/circumflex /perthousand /Scaron /guilsinglleft /OE /space /Zcaron /space /space /quoteleft
/quoteright /quotedblleft /quotedblright /bullet /endash /emdash /tilde /trademark /scaron
/guilsinglright /oe /space /zcaron /Ydieresis] putinterval
/encoded {exch findfont dup length dict begin {1 index /FID ne {def} {pop pop} ifelse} forall
Encoding 65 get /A eq {/Encoding exch def} {pop} ifelse currentdict end
/Orvane_font exch definefont} def
/fonts 50 dict def
/Tf {1 index type /nametype ne {pop pop} if /size exch def fonts 1 index known not {fonts 1 index dup letters encoded put} if
fonts exch get size scalefont /font exch def} def

/size 12 def /stretch 1 def /tracking 0 def /rise 0 def /mode 0 def /align 0 def /leading 0 def
/Tz {100 div /stretch exch def} def /Tt {/tracking exch def} def /Ts {/rise exch def} def
/Tr {/mode exch def} def /Ta {/align exch def} def /Tl {pop /leading exch def} def
/parts 1000 array def /partCount 0 def /height 0 def /breaks false def
/widthOf {dup 0 get exch dup 1 get setfont dup 2 get /spacing exch def 3 get exch
dup stringwidth pop exch length spacing mul add mul} def
/showPart {gsave aload pop /partPen exch def /partFill exch def /partMode exch def
across exch height add translate 1 scale /spacing exch def setfont 0 0 moveto
partMode 0 eq partMode 2 eq or {partFill ink dup spacing 0 3 -1 roll ashow 0 0 moveto} if
partMode 1 eq partMode 2 eq or {partPen ink dup false charpath stroke} if pop grestore} def
/endLine {0 0 1 partCount 1 sub {parts exch get widthOf add} for
align 1 eq {-2 div} {align 2 eq {neg} {pop 0} ifelse} ifelse /across exch def
0 1 partCount 1 sub {parts exch get dup showPart widthOf across add /across exch def} for
/partCount 0 def} def
/nextLine {endLine /height height leading 0 eq {size 1.2 mul} {leading} ifelse sub def} def
/addPart {dup length 0 eq partCount 999 gt or {pop} {breaks {nextLine /breaks false def} if
[exch font tracking size mul 1000 div stretch rise mode fillInk penInk]
parts exch partCount exch put /partCount partCount 1 add def} ifelse} def
/To {pop /page matrix currentmatrix def /height 0 def /breaks false def} def
/Tp {pop 6 array astore /place exch def} def /TP {newpath place concat} def
/Tx {{(\r) search {addPart pop breaks {nextLine} if /breaks true def} {addPart exit} ifelse} loop} def
/TO {endLine page setmatrix newpath} def

/XI {4 {pop} repeat /inks exch def /depth exch def /rows exch def /columns exch def
pop exch pop exch sub columns ne {rows /rows columns def /columns exch def} if
gsave concat /row columns inks mul depth mul 7 add 8 idiv string def
columns rows depth [1 0 0 -1 0 0] {currentfile row readhexstring pop} false inks colorimage grestore} def

/pdfmark where {pop} {userdict /pdfmark /cleartomark load put} ifelse
/layers [] def /hidden [] def
/Lb {9 {pop} repeat /isShown exch 1 eq def} def
/Ln {/layer [(Orvane_layer1000) dup 12 layers length 1000 add 4 string cvs putinterval cvn] def
[/_objdef layer cvx /type /dict /OBJ pdfmark
[layer cvx <</Type /OCG /Name 7 -1 roll>> /PUT pdfmark
/layers [layers aload pop layer cvx] def isShown not {/hidden [hidden aload pop layer cvx] def} if
[{Catalog} <</OCProperties <</OCGs layers /D <</Order layers /OFF hidden>>>>>> /PUT pdfmark
[/OC layer cvx /BDC pdfmark} def
/LB {[/EMC pdfmark} def
)";

} // namespace filters
