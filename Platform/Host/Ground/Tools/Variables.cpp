#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Build.h"
#include "Platform/Host/Ground/Tools/ForDocuments.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <cstring>
#include <map>

namespace {
struct Instance {
    int32_t value;
    std::unique_ptr<uint8_t[]> data;
};
struct Variable {
    OwnerCode code;
    int32_t key;
    int32_t initialValue;
    std::vector<uint8_t> initialData;
    std::map<const DocumentRecord*, Instance> instances; // made when a document first asks for one
};

struct Variables {
    RefTable<VariableKind, Variable> all;
};

Instance* InstanceHere(VariableRef reference) {
    Variable* variable = State<Variables>().all.Find(reference);
    if (!variable) return nullptr;
    const auto [place, isNew] = variable->instances.try_emplace(hostGlobals->currentDocument);
    Instance& instance = place->second;
    if (isNew) {
        instance.value = variable->initialValue;
        instance.data = std::make_unique<uint8_t[]>(variable->initialData.size());
        std::copy(variable->initialData.begin(), variable->initialData.end(), instance.data.get());
    }
    return &instance;
}

VariableRef FindModuleVariable(OwnerCode code, int32_t key) {
    const auto& all = State<Variables>().all;
    for (const VariableRef reference : all.All())
        if (all.Find(reference)->code == code && all.Find(reference)->key == key) return reference;
    return {};
}

VariableRef NewModuleDataVariable(OwnerCode code, int32_t key, int32_t initialValue, int32_t dataSize,
                                  const void* initialData) {
    if (const VariableRef known = FindModuleVariable(code, key)) return known;
    auto variable = std::make_unique<Variable>(Variable{code, key, initialValue, {}, {}});
    variable->initialData.resize(size_t(std::max(dataSize, 0)));
    if (initialData && dataSize > 0) std::memcpy(variable->initialData.data(), initialData, size_t(dataSize));
    return State<Variables>().all.Add(std::move(variable));
}
} // namespace

VariableRef NewModuleVariable(OwnerCode code, int32_t key, int32_t initialValue) {
    return NewModuleDataVariable(code, key, initialValue, 0, nullptr);
}

static int32_t GetVariableValue(VariableRef variable) {
    const Instance* instance = InstanceHere(variable);
    return instance ? instance->value : 0;
}

void SetVariableValue(VariableRef variable, int32_t value) {
    if (Instance* instance = InstanceHere(variable)) instance->value = value;
}

static void* GetVariableData(VariableRef variable) {
    const Instance* instance = InstanceHere(variable);
    return instance ? instance->data.get() : nullptr;
}

void ForgetVariablesOf(const DocumentRecord* document) {
    const auto& all = State<Variables>().all;
    for (const VariableRef variable : all.All()) all.Find(variable)->instances.erase(document);
}

void BuildVariables(ToolProcs& procs) {
    procs.FindModuleVariable = FindModuleVariable;
    procs.NewModuleDataVariable = NewModuleDataVariable;
    procs.NewModuleVariable = NewModuleVariable;
    procs.GetVariableValue = GetVariableValue;
    procs.SetVariableValue = SetVariableValue;
    procs.GetVariableData = GetVariableData;
}
