/*
 * Holds the task list of one algorithm, copies it deeply, passes it through the field visitor and
 * edits it. The group owns its tasks through unique pointers, so a reference to a task outlasts a
 * regrowth of the list but not the task's removal or an assignment to the group.
 */
#include "waza/unit/CpuEventGroup.h"

#include "waza/asset/RecordList.h"
#include "waza/cpu/CpuEventTask.h"
#include "waza/file/ToolFields.h"

// Defined here because the header only declares the task type, and destroying the unique pointers
// needs it complete.
CCpuEventGroup::CCpuEventGroup() = default;
CCpuEventGroup::~CCpuEventGroup() = default;

CCpuEventGroup::CCpuEventGroup(const CCpuEventGroup& other) : name(other.name), headerName(other.headerName)
{
    for (const auto& task : other.tasks)
        tasks.push_back(std::make_unique<CCpuEventTask>(*task));
}

CCpuEventGroup& CCpuEventGroup::operator=(const CCpuEventGroup& other)
{
    // Copying first makes self-assignment harmless, as the old tasks go only after their clones
    // exist.
    CCpuEventGroup copy(other);
    name = copy.name;
    headerName = copy.headerName;
    tasks = std::move(copy.tasks);
    return *this;
}

void CCpuEventGroup::Fields(ToolFields& f)
{
    f("アルゴ名", name);
    f("ヘッダ名", headerName);
    const int count = f.Count("タスク数", tasks.size(), CCpuEventTask::kSmallestBytes);
    f.Items(tasks, count, [&](std::unique_ptr<CCpuEventTask>& task) {
        // A slot may still be empty here and needs a task before its fields can be visited.
        if (!task)
            task = std::make_unique<CCpuEventTask>();
        f(*task);
    });
}

const CCpuEventTask* CCpuEventGroup::GetTask(int index) const
{
    const auto* task = FindRecord(tasks, index);
    return task ? task->get() : nullptr;
}

CCpuEventTask& CCpuEventGroup::InsertTask(int index, std::unique_ptr<CCpuEventTask> task)
{
    CCpuEventTask& inserted = *tasks[InsertOrAppend(tasks, index, std::move(task))];
    // A task that is alone keeps the header name it came with.
    if (tasks.size() < 2)
        return inserted;
    // Counts on from the last task in the list, not from the neighbour of the new one.
    inserted.headerName = NextHeaderName(tasks.back()->headerName, [this](const std::string& candidate) {
        return std::ranges::any_of(tasks, [&](const auto& each) { return each->headerName == candidate; });
    });
    return inserted;
}

CCpuEventTask& CCpuEventGroup::InsertTaskBefore(const CCpuEventTask* next, std::unique_ptr<CCpuEventTask> task)
{
    // A task that is not in the list gives -1, so the new one is appended.
    return InsertTask(IndexOf(next), std::move(task));
}

void CCpuEventGroup::RemoveTask(int index)
{
    RemoveRecords(tasks, index);
}

void CCpuEventGroup::RemoveTask(const CCpuEventTask* task)
{
    EraseAt(tasks, IndexOf(task));
}

int CCpuEventGroup::IndexOf(const CCpuEventTask* task) const
{
    const auto found = std::ranges::find(tasks, task, &std::unique_ptr<CCpuEventTask>::get);
    return found == tasks.end() ? -1 : static_cast<int>(found - tasks.begin());
}
