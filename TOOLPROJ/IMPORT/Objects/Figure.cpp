#include "TOOLPROJ/IMPORT/Objects/Figure.h"

#include "TOOLPROJ/IMPORT/Objects/Shapes.h"

namespace import {

void CFigure::ResetFigure() {
    penHolder.ReleaseHostObject();
    result.ReleaseHostObject();
    path.clear();
}

void CFigure::EnsureFigureOpen() {
    if (!std::exchange(isOpen, true)) ResetFigure();
}

void CFigure::AddToFigure(obj::CObjBase& piece) {
    if (isOpen) obj::CBezierObj::AppendPath(path, piece.GetPoints());
    if (isOpen && mergePens && piece.GetCommonPen())
        penHolder.AddToGroup(piece.Take());
    else
        piece.ReleaseHostObject();
}

void CFigure::FinishFigurePath() {
    if (!isOpen || path.empty()) return;
    if (closesPaths) obj::CBezierObj::ClosePath(path);
    const obj::CBezierObj curve(path);
    path.clear();
    if (penHolder) {
        const AttributeRef pen = penHolder.GetCommonPen(), lineStyle = penHolder.GetCommonLineStyle();
        if (pen != obj::CObjBase::kMixed && lineStyle != obj::CObjBase::kMixed) {
            curve.AssignPenRecursive(pen);
            curve.AssignLineStyleRecursive(lineStyle);
            penHolder.ReleaseHostObject();
        }
    }
    result.AddToGroup(curve);
}

void CFigure::CloseFigure() {
    if (!isOpen) return;
    FinishFigurePath();
    result.CollapseHostGroup();
    isOpen = false;
}

} // namespace import
