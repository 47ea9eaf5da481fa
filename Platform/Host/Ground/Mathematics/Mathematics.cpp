#include "Platform/Host/Ground/Mathematics/Mathematics.h"

#include "Platform/Host/Ground/Tables.h"

void BuildMathematics(HostProcs& procs) {
    BuildNumbers(procs);
    BuildRectangles(procs);
    BuildMatrices(procs);
    BuildPoints(procs);
    BuildPolylines(procs);
    BuildCurves(procs);
}
