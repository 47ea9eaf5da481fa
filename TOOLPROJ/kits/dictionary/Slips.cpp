#include "TOOLPROJ/kits/dictionary/Slips.h"

#include "TOOLPROJ/kits/dictionary/Letters.h"

namespace {
// For the letters a to z.
constexpr std::string_view kNeighbours[] = {
    "qwszeiouy",  "vghn",      "xdfvszk",  "xcfres",    "wsdfraiouy", "cvgtrdw", "vbhytfj",
    "bnjuyg",     "ujkoaeouy", "nmkiuhyg", "mloijcq",   "kpo",        "kjn",     "mjhb",
    "plkiaeiuy0", "lo",        "wa",       "tfde",      "wedxzacz",   "ygfr",    "ijhyaeiowy",
    "bgfcw",      "esaqufvy",  "cdsz",     "uhgtiaeoj", "xsac"};
constexpr std::string_view kFollowers[] = {
    "tnlrscbmdpigu", "leaiorubsytjd", "oaheltkruicys", "eioasruldgynm", "rsndlatcmepxv", "ioeluafrtys",
    "erialhousngym", "eaioutyrslnmw", "nsoctelazmvdr", "uaoeidsnkm",    "eisalonyuhrbw", "eiayloustdmkv",
    "eaiopbmusyncl", "getsiadconufk", "nrulmstogpcwd", "eraoilhpusty",  "uiae",          "eaisotudrmync",
    "tseihacuopmln", "iearoshutylcw", "snrltmaicepbd", "eiaouysrlvkn",  "aeiohnsrldbky", "pitecaouhy",
    "seiamnplcrotd", "eaizolhyubmnt"};

constexpr Substitution kSubstitutions[] = {
    {"!", "!  "},      {"'", ";"},        {",", ", "},
    {"-", "\xd1"},     {"--", "\xd1"},    {"-vs-", "\xd1vs\xd1"},
    {".", ". "},       {".", ".  "},      {".", "\xaa."},
    {"...", "\xc9"},   {"?", "?  "},      {"1nd", "1st"},
    {"1rd", "1st"},    {"1th", "1st"},    {"2rd", "2nd"},
    {"2st", "2nd"},    {"2th", "2nd"},    {"3nd", "3rd"},
    {"3st", "3rd"},    {"3th", "3rd"},    {";", "'"},
    {"aar", "air"},    {"ac", "acc"},     {"acce", "aca"},
    {"ade", "aid"},    {"ai", "a"},       {"ain", "pain"},
    {"aj", "adj"},     {"aju", "adjou"},  {"aker", "acre"},
    {"amd", "and"},    {"ana", "ine"},    {"ans", "and"},
    {"aq", "acq"},     {"ar", "are"},     {"at", "act"},
    {"at", "ant"},     {"au", "ue"},      {"aw", "au"},
    {"be", "bje"},     {"bl", "bel"},     {"bl", "bil"},
    {"bo", "bow"},     {"cal", "cial"},   {"cal", "cle"},
    {"cca", "aca"},    {"ce", "cie"},     {"cer", "cur"},
    {"ch", "sh"},      {"cn", "con"},     {"col", "clo"},
    {"cos", "cus"},    {"crew", "ccrue"}, {"cu", "qu"},
    {"de", "da"},      {"di", "da"},      {"dic", "dec"},
    {"dis", "des"},    {"dn", "don"},     {"do", "od"},
    {"do", "dou"},     {"douc", "doc"},   {"dra", "dar"},
    {"dsa", "sa"},     {"du", "dou"},     {"dut", "dot"},
    {"ea", "ei"},      {"eal", "earl"},   {"ec", "ex"},
    {"ece", "icie"},   {"ed", "ead"},     {"eg", "e.g"},
    {"eh", "wh"},      {"eire", "ere"},   {"el", "eli"},
    {"en", "in"},      {"enc", "inc"},    {"eng", "end"},
    {"enta", "ete"},   {"ep", "rep"},     {"er", "ere"},
    {"eras", "urac"},  {"es", "ies"},     {"esc", "desc"},
    {"et", "ect"},     {"ew", "ue"},      {"fo", "fu"},
    {"fon", "phon"},   {"gem", "gm"},     {"gen", "gon"},
    {"gre", "gra"},    {"ha", "he"},      {"he", "hi"},
    {"het", "hat"},    {"hd", "h.D"},     {"ho", "hro"},
    {"ht", "th"},      {"ia", "ai"},      {"ia", "io"},
    {"ic", "ich"},     {"ie", "ei"},      {"ie", "i.e."},
    {"ie", "y"},       {"igi", "egia"},   {"igis", "ogiz"},
    {"in", "ion"},     {"in", "ing"},     {"in", "im"},
    {"ine", "inine"},  {"inne", "inee"},  {"inv", "env"},
    {"ipe", "epa"},    {"is", "ies"},     {"ise", "ize"},
    {"ishe", "icie"},  {"isi", "isci"},   {"isim", "issem"},
    {"isip", "iseip"}, {"it", "ate"},     {"iv", "iev"},
    {"k", "ch"},       {"kl", "kle"},     {"ks", "cc"},
    {"ksh", "xio"},    {"l", "1"},        {"les", "leas"},
    {"lev", "liv"},    {"liz", "lyz"},    {"lte", "tle"},
    {"lys", "lyz"},    {"ma", "am"},      {"ma", "mina"},
    {"mat", "mit"},    {"men", "mmo"},    {"nd", "th"},
    {"nd", "ned"},     {"nl", "nal"},     {"no", "ndo"},
    {"nt", "ntat"},    {"nt", "n't"},     {"nu", "pneu"},
    {"oa", "oe"},      {"ofa", "of a"},   {"oi", "owi"},
    {"om", "onm"},     {"on", "ion"},     {"on", "one"},
    {"onn", "oon"},    {"ont", "onto"},   {"or", "ro"},
    {"ord", "ors"},    {"os", "oes"},     {"os", "ors"},
    {"ou", "u"},       {"ou", "odu"},     {"ound", "own"},
    {"ous", "uous"},   {"pal", "pel"},    {"pe", "pa"},
    {"ph", "f"},       {"plu", "pu"},     {"ply", "ptly"},
    {"pted", "pped"},  {"pti", "pli"},    {"qus", "quis"},
    {"ra", "rna"},     {"rag", "rang"},   {"ral", "rial"},
    {"rd", "rld"},     {"rd", "th"},      {"re", "rce"},
    {"re", "pre"},     {"ref", "pref"},   {"rel", "ral"},
    {"rela", "rrele"}, {"res", "rs"},     {"reu", "retu"},
    {"ri", "ir"},      {"rle", "rel"},    {"rm", "rnm"},
    {"ro", "ru"},      {"sal", "si"},     {"scens", "senc"},
    {"se", "ce"},      {"sh", "ch"},      {"sion", "tion"},
    {"siy", "sily"},   {"sp", "sb"},      {"st", "th"},
    {"sw", "sew"},     {"td", "ted"},     {"ter", "teur"},
    {"ter", "tor"},    {"ti", "tri"},     {"ti", "ty"},
    {"tion", "sion"},  {"tr", "tir"},     {"ua", "au"},
    {"ura", "urre"},   {"usi", "uci"},    {"va", "via"},
    {"ve", "ev"},      {"vio", "viro"},   {"wade", "uede"},
    {"wre", "were"},   {"ws", "sw"},      {"xi", "xa"},
    {"yeem", "ym"},    {"yiz", "yz"},     {"ys", "ies"},
    {"\xc9", "\xc9 "}, {"\xca", " "},
};

std::string InCaseOf(char letter, const std::string_view (&table)[26]) {
    if (!IsLetter(letter)) return "";
    const std::string row(table[Lower(letter) - 'a']);
    return IsCapital(letter) ? Raised(row) : row;
}
} // namespace

std::string KeyboardNeighbours(char letter) {
    return InCaseOf(letter, kNeighbours);
}

std::string LikelyFollowers(char letter) {
    return InCaseOf(letter, kFollowers);
}

int FollowerRank(char letter, char follower) {
    constexpr int kUnlikely = 25;
    if (!IsLetter(letter)) return kUnlikely;
    const size_t rank = kFollowers[Lower(letter) - 'a'].find(Lower(follower));
    return rank == std::string_view::npos ? kUnlikely : int(rank);
}

std::span<const Substitution> Substitutions() {
    return kSubstitutions;
}
