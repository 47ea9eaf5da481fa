#include "TOOLPROJ/PDF/Objects/Operations.h"

#include "TOOLPROJ/PDF/Objects/Syntax.h"

bool CPdfOperation::WriteBody(TextOutput& out) const {
    const double* number = numbers.data();
    for (const char kind : what->signature) {
        if (kind == 'F')
            WriteReal(out, float(*number++));
        else if (kind == 'I')
            WriteInteger(out, int64_t(*number++));
        else if (!(kind == 'N' ? WriteName(out, NameId(*number++)) : object->WriteBody(out)))
            return false;
        if (out.GetColumn() != 0) out.Write(" ");
    }
    out.Write(what->text);
    return true;
}
