/*
 * Loads, saves, copies and describes the events of a move and compares the outcome as bytes or
 * text. LayoutWriter is handed to an event in place of a scrambler, so the event itself names its
 * fields in file order and their types can be checked against a table. The tests of whole moves
 * start from MakeMoveOfEveryEvent, turn it into bytes and read those back, whole or damaged. The
 * others build single events and look at their slots, frames, recoils and texts.
 */
#include "Damage.h"
#include "waza/EveryEvent.h"
#include "waza/ToolBytes.h"
#include "waza/event/EventVal.h"
#include "waza/event/body/EventAngleEx.h"
#include "waza/event/body/EventSprite.h"
#include "waza/event/fight/EventHit.h"
#include "waza/event/fight/EventInput.h"
#include "waza/event/fight/EventUnitState.h"
#include "waza/event/show/EventCamera.h"
#include "waza/event/show/EventEffect.h"
#include "waza/event/show/EventScreen.h"

#include <gtest/gtest.h>

namespace
{

// Writes down the types of a field list: i int, u unsigned, w 16 bits, b bool, d double, s text, T term, C term list,
// [n] so many present flags.
class LayoutWriter : public FieldScrambler
{
public:
    // The event calls the overrides below in the order of its fields, and each of them adds to the
    // runs. Two ints and an unsigned give "2i u", since a count of one is left out. The runs are
    // not cleared afterwards, so a writer serves one event.
    std::string Describe(CEventObject& event)
    {
        event.Fields(*this);
        std::string text;
        for (const auto& [type, count] : m_runs)
            text += (text.empty() ? "" : " ") + (count > 1 ? std::to_string(count) : "") + type;
        return text;
    }

    void Lenient(const char*, int&) override { Add("i"); }
    void Lenient(const char*, std::uint32_t&) override { Add("u"); }
    // The letters stand in the order of the values of ToolType, so a change to that enum needs one
    // here too. A pair is two ints in the file, so two pairs count as 4i.
    void Numbers(const char*, ToolType type, void*, std::size_t count) override
    {
        Add(std::string(1, "iuwbdi"[static_cast<int>(type)]), type == ToolType::Pair ? 2 * count : count);
    }
    void Term(const char*, CTerm&) override { Add("T"); }
    void TermList(CTermChange&) override { Add("C"); }
    // Once the slots are empty, the binary form holds just a flag of four bytes for each, so 12
    // bytes mean [3]. A slot left filled would add the bytes of its sub-event. The event described
    // loses its sub-events by this.
    void Slots(SubEvents& slots) override
    {
        for (const SlotRow& row : slots.GetRows())
            slots.Remove(row.slot);
        const ToolBytes flags =
            WriteTool(ToolForm::Binary, [&](CWazaToolFile& file) { FieldWriter(file).Slots(slots); });
        Add('[' + std::to_string(flags.size() / 4) + ']');
    }

protected:
    void Text(const char*, std::string&) override { Add("s"); }

private:
    void Add(const std::string& type, std::size_t count = 1)
    {
        if (m_runs.empty() || m_runs.back().first != type)
            m_runs.emplace_back(type, 0);
        m_runs.back().second += count;
    }

    std::vector<std::pair<std::string, std::size_t>> m_runs;
};

TEST(Events, HaveTheLayoutOfTheFiles)
{
    const std::pair<std::vector<int>, const char*> layouts[] = {
        {{0, 1, 46}, "4i"},
        {{2, 3, 4, 5}, "6i"},
        {{7, 8, 12, 13, 15, 42}, "T"},
        {{6}, "2i"},
        {{9}, "w 2i [5]"},
        {{10}, "2T i"},
        {{11}, "i [3]"},
        {{14}, "u [2]"},
        {{16}, "2d 2i u"},
        {{17, 18}, "3i"},
        {{19, 35}, "T 4i"},
        {{20}, "11i"},
        {{21, 49}, "i"},
        {{22}, "2i [3]"},
        {{23}, "2u i [6]"},
        {{24}, "2b [2]"},
        {{25}, "2w i u w 25i [40]"},
        {{26}, "T u 5i u 2i [1]"},
        {{27}, "T u 5i 2w"},
        {{28}, "2i u 8i s [47]"},
        {{29}, "3i w [6]"},
        {{30}, "4i"},
        {{32}, "15i"},
        {{33}, "i"},  // the count of an empty list
        {{34}, "4i"}, // the same at its end
        {{36}, "9i"},
        {{37}, "4i [1]"},
        {{38}, "11i [1]"},
        {{39}, "12i [1]"},
        {{40}, "T 6i"},
        {{41}, "w [5]"},
        {{43}, "i w 12i u i u 8i [28]"},
        {{44}, "C"},
        {{45}, "18b 18i b 9i [28]"},
        {{47}, "u"},
        {{48}, "u C"},
        {{50}, "u [1]"},
    };
    int types = 0;
    for (const auto& [numbers, layout] : layouts)
    {
        for (const int type : numbers)
            EXPECT_EQ(LayoutWriter().Describe(*CreateEventObject(EventType{type})), layout) << "type " << type;
        types += static_cast<int>(numbers.size());
    }
    // The table names the numbers 0 to 50 without 31, which makes 50 of 51. A new event type
    // without a row here fails this check.
    EXPECT_EQ(types, kEventTypeCount - 1);
    // One number below the range, the gap in it and the first one behind it give null, not some
    // default object.
    for (const int type : {-1, 31, 51})
        EXPECT_EQ(CreateEventObject(EventType{type}), nullptr);
}

TEST(Events, AMoveOfEveryEventGoesFromBinaryToTextToBinary)
{
    const ToolBytes binary = ToBytes(MakeMoveOfEveryEvent());
    CWaza fromBinary;
    const auto file = OpenTool(ToolForm::Binary, binary);
    ASSERT_TRUE(fromBinary.Load(*file));
    // Loading has to use up precisely what saving wrote. In a file of several moves, the next one
    // would otherwise begin in the wrong place.
    EXPECT_TRUE(file->GetStream().IsAtEnd());

    CWaza fromText;
    ASSERT_TRUE(fromText.Load(*OpenTool(ToolForm::Text, ToBytes(fromBinary, ToolForm::Text))));
    EXPECT_EQ(ToBytes(fromText), binary);
}

TEST(Events, CopiesShareNothing)
{
    auto original = std::make_unique<CWaza>(MakeMoveOfEveryEvent());
    const ToolBytes bytes = ToBytes(*original);
    const CWaza copy = *original;
    const auto hit = CreateEventObject(EventType::Hit);
    hit->Assign(*original->blocks[0].GetEvent(EventKind::HitMeka, 0));
    // The bytes are taken and both copies made before this. Were a sub-event shared, the change or
    // the destruction of the original would show in the comparisons below.
    FieldScrambler().Scramble(*original->blocks[0].GetGroup(EventKind::HitMeka).GetEvent(0));
    original.reset();

    EXPECT_EQ(ToBytes(copy), bytes);
    EXPECT_EQ(ToBytes(*hit), ToBytes(*copy.blocks[0].GetEvent(EventKind::HitMeka, 0)));
}

TEST(Events, DamagedMovesNeitherCrashNorHang)
{
    // Only the kinds with lists and slots, so that most faults fall on counts and flags.
    CWaza move = MakeMoveOfEveryEvent();
    for (int kind = 0; kind < kEventKindCount; ++kind)
    {
        if (EventKindTable[kind].type <= EventType::ValNoSlowDouble)
            move.blocks[0].GetGroup(EventKind{kind}).DeleteEvents();
    }
    for (const auto& [form, copies] : {std::pair{ToolForm::Binary, 2000}, {ToolForm::Text, 300}})
    {
        int failed = 0;
        // A move is walked even when its loading failed, since it must stay whole enough to be
        // described. The form gets a capture of its own because some compilers do not let a lambda
        // refer to a structured binding.
        const auto read = [&, form = form](const ToolBytes& bytes) {
            CWaza damaged;
            failed += !damaged.Load(*OpenTool(form, bytes));
            for (const CWazaBlock& block : damaged.blocks)
                for (const CEventGroup& group : block.GetGroups())
                    for (const auto& event : group.GetEvents())
                        event->GetDescription();
        };
        ReadDamaged(ToBytes(move, form), read, copies);
        EXPECT_GT(failed, copies / 4);
    }
}

// What is left in a slot of a new event, after it has loaded one whose slots are all empty.
template <class Event>
bool SurvivesAZeroFlag(int slot)
{
    Event empty;
    for (const SlotRow& row : empty.sub.GetRows())
        empty.sub.Remove(row.slot);
    Event loaded;
    EXPECT_TRUE(loaded.sub.Get(slot));
    loaded.Load(*OpenTool(ToolForm::Binary, ToBytes(empty)));
    return loaded.sub.Get(slot) != nullptr;
}

// The rule goes by slot and not by event: a hit gets its power back, but not its recoil in the
// air. A power that is removed before saving therefore returns with its default after loading.
TEST(Events, OnlySomeDefaultsSurviveAZeroFlag)
{
    EXPECT_TRUE(SurvivesAZeroFlag<CEventHit>(CEventHit::kPower));
    EXPECT_FALSE(SurvivesAZeroFlag<CEventHit>(CEventHit::kRecoilAir));
    EXPECT_TRUE(SurvivesAZeroFlag<CEventNokezori>(CEventNokezori::kDirection));
    EXPECT_FALSE(SurvivesAZeroFlag<CEventAngleEx>(CEventAngleEx::kCorrection));
    EXPECT_TRUE(SurvivesAZeroFlag<CEventRadialLine>(CEventRadialLine::kCenter));
    EXPECT_TRUE(SurvivesAZeroFlag<CEventEscape>(CEventEscape::kDirection));
    EXPECT_FALSE(SurvivesAZeroFlag<CEventEffect>(CEventEffect::kInterval));
}

TEST(Events, AFlagInASlotThatHoldsNothingIsPassedOver)
{
    CEventAngleEx event;
    // Behind the frames 0 to 9 and one value come the flags. That of slot 0 is set, but no body
    // may be read for it. Otherwise what follows would be read from the wrong place, and the
    // description would not show 1 and 5.
    EXPECT_TRUE(event.Load(*OpenTool(ToolForm::Binary, IntBytes({0, 9, 1, 1, 1, 0, 9, 0, 1, 0, 0, 5, 0}))));
    EXPECT_EQ(event.sub.Get(0), nullptr);
    EXPECT_EQ(event.GetDescription(), "   1 ⇒    5 (仰角化)");
}

TEST(Events, SubEventsAreFittedToTheirOwner)
{
    CEventHit hit;
    EXPECT_EQ(hit.sub.Get(CEventHit::kPower)->frame, (CFrame{100, 0}));
    hit.sub.Open(CEventHit::kScreenZoom);
    hit.frame = {4, 9};
    // The frames of sub-events count from the start of their owner, so a hit from 4 to 9 gives its
    // zoom 0 to 5, while its power gets a single frame. The call has to come after the owner's
    // frame is set.
    hit.AdjustFrames();
    EXPECT_EQ(hit.sub.Get(CEventHit::kPower)->frame, (CFrame{0, 0}));
    EXPECT_EQ(hit.sub.Get(CEventHit::kScreenZoom)->frame, (CFrame{0, 5}));

    CEventEffect effect;
    effect.sub.Open(CEventEffect::kFireSe);
    const auto& correction = effect.sub.Open<CEventAngleEx>(CEventEffect::kVectorCorrection);
    effect.frame = {4, 9};
    // The fitting goes down a further level: the slot inside the correction gets the length of the
    // effect as well.
    effect.AdjustFrames();
    EXPECT_EQ(effect.sub.Get(CEventEffect::kFireSe)->frame, (CFrame{0, 0}));
    EXPECT_EQ(correction.sub.Get(CEventAngleEx::kCorrection)->frame, (CFrame{0, 5}));
}

TEST(Events, SameAsRecoilsAreFollowedButNotInACircle)
{
    using Type = CEventNokezori::Type;
    CEventHit hit;
    const auto set = [&](int slot, Type type) { hit.sub.Open<CEventNokezori>(slot).type = type; };
    set(CEventHit::kRecoilDown, Type::SameAsGuard);
    set(CEventHit::kRecoilGuard, Type::SameAsAir);
    // Down leads to guard, guard to air, and the untouched recoil in the air leads to the ground
    // by its default.
    EXPECT_EQ(hit.ResolveRecoil(CEventHit::kRecoilDown), hit.sub.Get(CEventHit::kRecoilGround));
    set(CEventHit::kRecoilGround, Type::SameAsDown);
    // With ground leading back to down, the search comes round to its start and has to give up
    // with null instead of running on.
    EXPECT_EQ(hit.ResolveRecoil(CEventHit::kRecoilDown), nullptr);
    hit.sub.Remove(CEventHit::kRecoilAir);
    EXPECT_EQ(hit.ResolveRecoil(CEventHit::kRecoilGuard), nullptr);
}

TEST(Events, DescribeThemselves)
{
    const CValRandom track{ValueBase::Previous, -5, 3, ValueBase::Start, 0, 0};
    EXPECT_EQ(track.GetDescription(2), "前-   5(±   3) ⇒ 開始値");
    EXPECT_EQ((CVal{ValueBase::Zero, 1, ValueBase::Previous, 12}).GetDescription(1), "前+  12");

    CEventScreenAttr tint;
    tint.type = CEventScreenAttr::kOnMap | 2;
    tint.end = {0, 255, 8, 0};
    EXPECT_EQ(tint.GetDescription(), "フェード色指定描画 : (255:  8:  0)(MAP)");

    CEventSpriteAttr attr;
    attr.frame = {0, 3};
    attr.type = SpriteAttrType::Add;
    attr.end.strength = 0;
    EXPECT_EQ(attr.GetDescription(), "加算描画 :  256 ⇒    0");

    CEventStatus status;
    status.insertType = CEventStatus::Insert::Replace;
    status.uses[13] = true;
    status.changes[13] = -20;
    EXPECT_EQ(status.GetDescription(), "上書き 移動速度 -20");

    CEventCpuButton buttons;
    buttons.buttonsInside = 3;
    EXPECT_EQ(buttons.GetDescription(), "押(攻撃BTN ﾌﾞｰｽﾄBTN) 離()");
    EXPECT_EQ(CEventPartnerAttack().GetDescription(), "ボタンBError");
}

TEST(Events, SoundsAreChosenByTheirChances)
{
    const std::vector<SoundChoice> choices = {{0, 0, 30}, {0, 1, 30}};
    // The chances add up along the list: a roll of 0 to 29 takes the first, 30 to 59 the second,
    // and 60 is beyond the sum, so there is no sound. The result points into the given vector.
    EXPECT_EQ(ChooseSound(choices, 29), &choices[0]);
    EXPECT_EQ(ChooseSound(choices, 30), &choices[1]);
    EXPECT_EQ(ChooseSound(choices, 60), nullptr);
}

} // namespace
