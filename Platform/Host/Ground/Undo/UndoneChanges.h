#pragma once

// While it stands, changes leave what can be redone, unless they make or remove objects. For editing that
// merely ends because the document is saved.
class UndoneChangesStay {
public:
    UndoneChangesStay();
    ~UndoneChangesStay();
    UndoneChangesStay(const UndoneChangesStay&) = delete;
};
