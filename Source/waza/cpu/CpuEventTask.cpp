/*
 * Copies, draws from and streams a tree of computer-unit tasks. Each Fields method serves both
 * reading and writing: the ToolFields passed in sets the direction, so the order of the calls is
 * the order of the data. Children are owned by their parent and point back to it. That link is
 * made before a child's own fields are walked, because the depth limit is counted through it.
 */
#include "waza/cpu/CpuEventTask.h"

#include "base/Random.h"
#include "engine/platform/Trace.h"
#include "waza/file/ToolFields.h"

void CCpuEventFrame::Fields(ToolFields& f)
{
    f("タイプ", type);
    f("開始フレーム", startFrame);
    f("終了フレーム", endFrame);
    f("ジャンプタイプ", jumpType);
    f("ジャンプ位置", jumpPosition);
    f("確率", probability);
    f("LV", level);
    std::uint8_t hasTerms = terms.has_value();
    f.Lenient("フラグ", hasTerms);
    // Only the value 1 is followed by a term list. When one is read into a frame without terms, an
    // empty list is created first for the fields to fill.
    if (hasTerms == 1)
        f.TermList(terms ? *terms : terms.emplace());
}

CCpuEventTask::CCpuEventTask(const CCpuEventTask& other)
    : name(other.name), headerName(other.headerName), weight(other.weight), actionType(other.actionType),
      failureType(other.failureType), failureParam1(other.failureParam1), failureParam2(other.failureParam2),
      event(other.event->Clone()), frameEvents(other.frameEvents)
{
    // Copies the subtree recursively. AddChild points each copied child at this task, while this
    // task's own parent stays null until someone adds it to a tree.
    for (const auto& child : other.m_children)
        AddChild(std::make_unique<CCpuEventTask>(*child));
}

std::unique_ptr<CCpuEvent> CCpuEventTask::CreateEvent(CCpuEvent::DataType dataType)
{
    switch (dataType)
    {
    case CCpuEvent::DataType::Move:
        return std::make_unique<CCpuEventMove>();
    case CCpuEvent::DataType::Attack:
        return std::make_unique<CCpuEventAttack>();
    case CCpuEvent::DataType::JumpGroup:
        return std::make_unique<CCpuEventJumpGroup>();
    // Callers must handle null: EventFields turns it into a failed load.
    default:
        TraceDetail("DataTypeが不正です %d", static_cast<int>(dataType));
        return nullptr;
    }
}

CCpuEventTask& CCpuEventTask::AddChild(std::unique_ptr<CCpuEventTask> child)
{
    child->m_parent = this;
    // The returned reference survives later additions, since growing the vector moves the owning
    // pointers and not the tasks.
    return *m_children.emplace_back(std::move(child));
}

const CCpuEventTask* CCpuEventTask::PickChild(int level) const
{
    if (m_children.empty())
        return nullptr;
    // With weights 30 and 50, a draw of 45 passes the first child, becomes 15 and picks the
    // second; a draw of 85 ends at 5 and picks none.
    int draw = Rand() % 100;
    for (const auto& child : m_children)
    {
        // A child above the level is skipped without lowering the draw, so its share passes to the
        // later children instead of being lost.
        if (child->event->cpuLevel > level)
            continue;
        if (draw < child->weight)
            return child.get();
        draw -= child->weight;
    }
    return nullptr;
}

void CCpuEventTask::Fields(ToolFields& f)
{
    f("アルゴ名", name);
    f("ヘッダ名", headerName);
    f("選択タイプ", weight);
    f("行動タイプ", actionType);
    f("失敗時タイプ", failureType);
    f("失敗時パラメータ1", failureParam1);
    f("失敗時パラメータ2", failureParam2);
    EventFields(f);
    FrameEventFields(f);
    ChildFields(f);
}

void CCpuEventTask::EventFields(ToolFields& f)
{
    CCpuEvent::DataType dataType = event->GetDataType();
    f("データタイプ", dataType);
    if (f.IsReading())
    {
        // The new event is made before the old one is released, so an unknown type fails the load
        // and still leaves a valid event.
        auto made = CreateEvent(dataType);
        if (!made)
            return f.SetFailed();
        event = std::move(made);
    }
    event->Walk(f);
}

void CCpuEventTask::FrameEventFields(ToolFields& f)
{
    constexpr int kSmallestFrameEventBytes = 29;
    f.Block(CCpuEventFrame::kTag, [&] {
        f.Store(frameEvents, {});
        f.List("CPUイベント数", frameEvents, kSmallestFrameEventBytes);
    });
}

void CCpuEventTask::ChildFields(ToolFields& f)
{
    const int count = f.Count("子供タスク数", m_children.size(), kSmallestBytes);
    // The root is level 1, so a task on level 64 may be read only without children. This bounds
    // the recursion that a file can cause.
    if (f.IsReading() && count > 0 && GetLevel() >= kMostLevels)
        return f.SetFailed();
    f.Items(m_children, count, [&](std::unique_ptr<CCpuEventTask>& child) {
        if (!child)
        {
            child = std::make_unique<CCpuEventTask>();
            // Must precede the walk below, or GetLevel would count this child as a root and the
            // depth limit would never be reached.
            child->m_parent = this;
        }
        f(*child);
    });
}

void CCpuEventTask::Save(CWazaToolFile& file) const
{
    SaveRecord(file, *this);
}

bool CCpuEventTask::Load(CWazaToolFile& file)
{
    return LoadRecord(file, *this);
}
