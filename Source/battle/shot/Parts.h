#pragma once

#include "battle/object/BattleObject.h"

class CEventObject;
enum class EventKind;
enum class ValueBase : int;

// A still copy of an object's picture: an afterimage, or what is left of a unit. It plays no move. Its maker gives it
// events instead, which fade it and end it; their frames count from its making.
//
//     CParts* copy = CBattleCommon::CreateUnitParts(unit, x, y, z);
//     copy->AddSpriteAttrStrengthEvent(0, 20, DrawMode::Add, ValueBase::Zero, 192, ValueBase::Zero, 8);
//     copy->AddChangeEvent(20);
class CParts : public CBattleObject
{
public:
    // A frame of a sprite, or a picture of the model's present pose.
    CParts(const CBattleObjectParam& param, std::shared_ptr<CAnime> sprite);
    CParts(const CBattleObjectParam& param, CDressUpUnit& model);
    ~CParts() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void UpdateSpriteFrame() override { ChooseSpritePattern(); }

    void AddScaleEvent(int start, int end, ValueBase startType, int startValue, ValueBase endType, int endValue);
    // `mode` is a DrawMode, with a strength or with a colour.
    void AddSpriteAttrStrengthEvent(int start, int end, std::uint32_t mode, ValueBase startType, int startStrength,
                                    ValueBase endType, int endStrength);
    void AddSpriteAttrEvent(int start, int end, std::uint32_t mode, int startRed, int startGreen, int startBlue,
                            int endRed, int endGreen, int endBlue);
    // It is removed at that frame.
    void AddChangeEvent(int frame);

protected:
    void DrawModel(CSurface& target, int x, int y) override;

private:
    bool BeginCopyFrame();
    void Play(EventKind kind, std::unique_ptr<CEventObject> event, int start, int end);

    std::vector<std::unique_ptr<CEventObject>> m_events;
    Point m_origin; // of the model, in its picture
};

namespace CBattleCommon
{
// A copy of the object as it looks now, at a place in pixels. Null without an object manager.
CParts* CreateUnitParts(CBattleObject& source, int x, int y, int z);
} // namespace CBattleCommon
