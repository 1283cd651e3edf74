#pragma once

#include <memory>
#include <string>
#include <vector>

class CCpuEventTask;
class ToolFields;

// One algorithm of a computer-controlled unit: a list of task trees. The unit group shares it with the controllers
// that run it. Copies are deep.
class CCpuEventGroup
{
public:
    static constexpr const char* kTag = "Source\\cpu\\CCpuEventGroup";

    CCpuEventGroup();
    CCpuEventGroup(const CCpuEventGroup& other);
    CCpuEventGroup& operator=(const CCpuEventGroup& other);
    ~CCpuEventGroup();

    void Fields(ToolFields& f);

    int GetTaskCount() const { return static_cast<int>(tasks.size()); }
    // Null when there is no such task.
    const CCpuEventTask* GetTask(int index) const;

    // Editing. A task is appended when there is no such place, and gets the next free header name.
    CCpuEventTask& InsertTask(int index, std::unique_ptr<CCpuEventTask> task);
    CCpuEventTask& InsertTaskBefore(const CCpuEventTask* next, std::unique_ptr<CCpuEventTask> task);
    void RemoveTask(int index); // -999: all
    void RemoveTask(const CCpuEventTask* task);

    std::string name = "未定";
    std::string headerName = "0001";
    std::vector<std::unique_ptr<CCpuEventTask>> tasks;

private:
    int IndexOf(const CCpuEventTask* task) const;
};
