#include "Platform/Host/Mathematics/Mathematics.h"

#include "Platform/Host/Tables.h"

void BuildMathematics(HostProcs& procs) {
    BuildNumbers(procs);
    BuildRectangles(procs);
    BuildMatrices(procs);
    BuildPoints(procs);
    BuildPolylines(procs);
    BuildCurves(procs);
}
