#include "sampledata/field/Fields.h"

#include "sampledata/field/FieldPlan.h"

namespace sampledata
{

void WriteFields(const Sources& sources, Content& content)
{
    for (const std::string& name : sources.List("Fields", ".txt"))
    {
        At(name, [&] {
            const FieldPlan plan = ReadFieldPlan([&](const std::string& file) { return sources.Read(file); }, name);
            CheckExits(plan);
            content.Add(archive::kSprite, "Field" + std::filesystem::path(name).stem().string() + ".map",
                        MakeFieldMapFile(plan.map, plan.version));
        });
    }
}

} // namespace sampledata
