#pragma once

#include "waza/cpu/CpuEvent.h"
#include "waza/term/TermChange.h"

#include <optional>

class CWazaToolFile;

// A timed reaction while a task runs.
struct CCpuEventFrame
{
    static constexpr const char* kTag = "Source\\cpu\\CCpuEventFrame";

    // When it acts; all but the first inside the window.
    enum class Type : int
    {
        OutsideWindow = 0,
        Warned = 1,
        Reaction = 2,
        Condition = 3, // the term list holds, or without one the task's end test
        Cancel = 4,
    };

    enum class JumpType : int
    {
        Finish = 0,
        Abort = 1,
        ToTask = 2,
    };

    Type type = Type::OutsideWindow;
    int startFrame = 0;
    int endFrame = CCpuEvent::kOpen;
    JumpType jumpType = JumpType::Finish;
    int jumpPosition = CCpuEvent::kOpen; // a top-level task
    int probability = 10000;             // of 10000
    int level = 0;
    std::optional<CTermChange> terms;

    void Fields(ToolFields& f);
};

// A node of a computer unit's behaviour: one event, its timed reactions, and the tasks that may follow it.
// Copies are deep, and have no parent.
class CCpuEventTask
{
public:
    static constexpr const char* kTag = "Source\\cpu\\CCpuEventTask";
    static constexpr int kSmallestBytes = 200; // in the binary form
    static constexpr int kMostLevels = 64;

    // The picks by which a top-level task can be chosen.
    enum ActionType : int
    {
        kOrdinary = 0x1,
        kReaction = 0x2,
        kDefence = 0x4,
        kFiller = 0x8,
    };

    std::string name = "未定";
    std::string headerName = "0001";
    int weight = 100; // percent, among its siblings
    int actionType = kOrdinary;
    int failureType = 3; // what happens when it was chosen as a child and cannot start
    int failureParam1 = CCpuEvent::kOpen;
    int failureParam2 = CCpuEvent::kOpen;
    std::unique_ptr<CCpuEvent> event = std::make_unique<CCpuEvent>(); // never null
    std::vector<CCpuEventFrame> frameEvents = std::vector<CCpuEventFrame>(1);

    CCpuEventTask() = default;
    CCpuEventTask(const CCpuEventTask& other);
    CCpuEventTask& operator=(const CCpuEventTask&) = delete;

    // Null for a data type without a class.
    static std::unique_ptr<CCpuEvent> CreateEvent(CCpuEvent::DataType dataType);

    const CCpuEventTask* GetParent() const { return m_parent; }
    const std::vector<std::unique_ptr<CCpuEventTask>>& GetChildren() const { return m_children; }
    CCpuEventTask& AddChild(std::unique_ptr<CCpuEventTask> child = std::make_unique<CCpuEventTask>());

    // Draws one of the children that this level allows, by their weights; null when these do not reach the draw.
    const CCpuEventTask* PickChild(int level) const;

    // Loading fails at an unknown data type, and at a tree that is too deep.
    void Fields(ToolFields& f);
    void Save(CWazaToolFile& file) const;
    bool Load(CWazaToolFile& file);

private:
    void EventFields(ToolFields& f);
    void FrameEventFields(ToolFields& f);
    void ChildFields(ToolFields& f);
    int GetLevel() const { return m_parent ? m_parent->GetLevel() + 1 : 1; }

    CCpuEventTask* m_parent = nullptr;
    std::vector<std::unique_ptr<CCpuEventTask>> m_children;
};
