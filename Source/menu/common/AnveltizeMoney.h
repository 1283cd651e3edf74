#pragma once

#include "ui/widgets/AnimeWindow.h"

// The party's enigmatite, beside an amount that it would get.
class CAnveltizeMoney final : public CObject
{
public:
    // `parts`: "WeaponMenuParts.spm".
    explicit CAnveltizeMoney(std::shared_ptr<CAnime> parts);

    // Reads the party's money anew, too.
    void ShowAmount(int amount);

    void Draw(CSurface& target, int x, int y) override;
};

// What the menu that turns items into enigmatite does for its two buttons.
class AnveltizeOwner
{
public:
    // Of the items that are checked.
    virtual int GetConversionTotal() const = 0;
    virtual void SeqCheckAnveltizeExec() = 0;
    virtual void Cancel() = 0;

protected:
    ~AnveltizeOwner() = default;
};

// Those buttons. It is a child of its owner, which calls Refresh when the total has changed.
class CAnveltizeWindow final : public CAnimeWindow
{
public:
    explicit CAnveltizeWindow(AnveltizeOwner& owner);

    void Refresh() override;
    int OnNotify(int code, CObject* sender) override;

private:
    AnveltizeOwner& m_owner;
};
