// The links that chain path texts belong to no module. The Curve Flow suite hears what happens to them.
#pragma once

#include "Platform/Host/Document/Links/Reports.h"

bool IsCurveChain(OwnerCode owner, int16_t key);
void TellCurveChain(uint32_t message, const LinkMessageParams& params);
void RemapCurveChain(const ObjectLinkReadParams& params);
