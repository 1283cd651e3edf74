/*
 * Asks for a user name and a mail address in a modal dialog and stores them in g_battleStatus. OK
 * goes through StoreUser, which tests the address and then has CheckName test the name. A refusal
 * is shown, wipes the stored user and keeps the dialog open; an empty refusal passes the button on
 * to the base class. An empty name passes CheckName, which is what makes a login by address alone
 * possible.
 */
#include "challenge/ranking/RankingRegisterDialog.h"

#include "base/Sjis.h"
#include "challenge/checker/CheckerEntry.h"
#include "game/party/BattleStatus.h"
#include "host/dialog/Dialogs.h"

#include <cstddef>

using CBattleCommon::g_battleStatus;

namespace
{

using Kind = host::DialogItemKind;

constexpr int kMaxNameBytes = 254;
constexpr int kMaxAddressBytes = 126;
constexpr int kMaxCharacters = 14;
constexpr char kForbidden[] = " は利用できません";

const host::DialogTemplate kLook{
    "ユーザー登録",
    520,
    0,
    {
        {Kind::Label, 0,
         "ユーザー名（１４文字まで）とメールアドレスを入力してください\n"
         "※ユーザー登録済みの場合はメールアドレスのみ入力してください"},
        {Kind::Label, 0, "ユーザー名"},
        {Kind::TextLine, CRankingRegisterDialog::Name},
        {Kind::Label, 0, "メールアドレス"},
        {Kind::TextLine, CRankingRegisterDialog::Address},
        {Kind::Label, 0,
         "メールアドレスは、ユーザーを見分けるために、セーブデータとランキングのデータベースに保存されます。"
         "上位の方には後日ご連絡することがありますので、有効なアドレスを入力してください。\n"
         "公序良俗に反するユーザー名や、多くの方が不快に感じるユーザー名は、"
         "登録をお断りしたり、ランキングから削除したりすることがあります。"},
        {Kind::Row,
         0,
         {},
         {{Kind::Space},
          {Kind::DefaultButton, DialogButton::Ok, "OK"},
          {Kind::Button, DialogButton::Cancel, "キャンセル"}}},
    }};

// A character of two bytes has a code above 0xFF, so neither of its bytes is mistaken for kana
// here.
bool IsHalfWidthKana(unsigned code)
{
    return code >= 0xA6 && code <= 0xDF;
}

// Characters of one maker's machines, the user's own ones, and bytes that are no character.
bool IsForbidden(unsigned code)
{
    // The first range ends right before 0x889F, where the kanji begin. The two ranges below 0x100
    // catch a first byte that has lost its second one.
    return (code >= 0x84BF && code <= 0x889E) || code >= 0xEAA5 || (code >= 0x80 && code <= 0xA0) ||
           (code >= 0xE0 && code <= 0xFF);
}

std::string_view Widen(std::string_view character)
{
    // The result points to a literal or into the argument, so it must be used while the argument's
    // text lives. The wide forms take two bytes: "a#b" grows from three to four.
    return character == "#" ? "＃" : character == "&" ? "＆" : character == "+" ? "＋" : character;
}

} // namespace

void ForgetRankingUser()
{
    SetTextField(g_battleStatus.rankingUserName, "");
    SetTextField(g_battleStatus.rankingMailAddress, "");
}

void CRankingRegisterDialog::Run()
{
    DoModal(kLook);
}

void CRankingRegisterDialog::OnInitDialog()
{
    // Far more fits in the line than is accepted: 14 characters of two bytes are 28 bytes.
    // CheckName does the real counting.
    m_window.GetControl(Name).SetTextLimit(kMaxNameBytes);
    m_window.GetControl(Address).SetTextLimit(kMaxAddressBytes);
    m_window.GetControl(Name).SetFocus();
}

void CRankingRegisterDialog::OnCommand(int id)
{
    // Only OK stores anything; any other button goes to the base class without a check.
    const std::string refusal = id == DialogButton::Ok ? StoreUser() : std::string();
    if (refusal.empty())
        return CModalDialog::OnCommand(id);
    host::MessageBox(refusal, "エラー", host::Buttons::Ok, host::Icon::Error);
    ForgetRankingUser();
}

std::string CRankingRegisterDialog::StoreUser()
{
    const host::Control nameLine = m_window.GetControl(Name);
    const host::Control addressLine = m_window.GetControl(Address);
    const std::string address(sjis::Truncate(addressLine.GetText(), kMaxAddressBytes));
    // The address comes first, so with both lines wrong the user reads about the address. An "@"
    // anywhere in it is enough.
    if (address.find('@') == address.npos || addressLine.HasForeignText())
        return "有効なメールアドレスを入力してください";
    if (nameLine.HasForeignText())
        return std::string("絵文字や外国の文字") + kForbidden;
    const CheckedName checked = CheckName(nameLine.GetText());
    // Both fields are written together or not at all.
    if (checked.refusal.empty())
    {
        SetTextField(g_battleStatus.rankingUserName, checked.name);
        SetTextField(g_battleStatus.rankingMailAddress, address);
    }
    return checked.refusal;
}

CRankingRegisterDialog::CheckedName CRankingRegisterDialog::CheckName(std::string_view typed)
{
    std::string name;
    for (int taken = 0; !typed.empty(); ++taken)
    {
        const unsigned code = sjis::CharCode(typed, 0);
        const std::string_view character = typed.substr(0, sjis::CharLength(typed, 0));
        // Tested while text is still left, so exactly 14 characters end the loop before this and
        // the fifteenth is refused.
        if (taken == kMaxCharacters)
            return {"", "ユーザー名は１４文字までしか利用できません"};
        if (IsHalfWidthKana(code))
            return {"", "半角カナは利用できません"};
        if (IsForbidden(code))
            return {"", std::string(character) + kForbidden};
        name += Widen(character);
        typed.remove_prefix(character.size());
    }
    return {name, ""};
}
