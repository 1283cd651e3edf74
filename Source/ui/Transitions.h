#pragma once

// Starts the transitions between two images of the screen. The running one ends first, as if its time were
// over; the new one is g_activeTransition until it ends.
//
// `duration` is an ease word, scaled by the player's effect speed; 0 changes the image at once. Angles are
// degrees, zooms percent, centres screen pixels. `isSkippable`: it ends at once while the player skips.
//
// Types: 0 comes from black, 2 goes to black. 1 and 4 come from white, 3 and 5 go to white: the former glow,
// the latter fade. Scrolls have two more that only move, 6 in and 7 out.

// The image turns and grows on its way: it comes from, or goes to, this angle and size.
void StartFade(int type, int duration, int angle, int zoomX, int zoomY, int centerX, int centerY, bool isSkippable);
// First for the image that goes, then for the one that comes.
void StartCrossFade(int duration, int outAngle, int outZoomX, int outZoomY, int outCenterX, int outCenterY, int inAngle,
                    int inZoomX, int inZoomY, int inCenterX, int inCenterY, bool isSkippable);

void StartMosaicFade(int type, int duration, bool isSkippable);
void StartMosaicCrossFade(int duration, bool isSkippable);

// Directions: 0 stays, 1 to 8 clockwise from right.
void StartScrollFade(int type, int duration, int direction, bool isSkippable);
// Type 0 only moves, in type 1 the old image fades on its way.
void StartScrollCrossFade(int type, int duration, int outDirection, int inDirection, bool isSkippable);

// Types 0 and 2.
void StartCurtainFade(int type, int duration, bool isSkippable);

// The image "Rule%02d.fil" of number `rule` + 1 says which parts change first: 255 first, 0 last. Bits of
// `rule`: 0x10000 mirrors it left-right, 0x20000 upside down, 0x40000 turns the order round.
void StartRuleFade(int type, int duration, int rule, bool isSkippable);
void StartRuleCrossFade(int duration, int rule, bool isSkippable);

// Types 0 and 2 come, 1 and 3 go, all over black. Directions 0 and 1 turn about the upright axis, 2 and 3
// about the level one.
void StartTurnFade(int type, int duration, int direction, bool isSkippable);

// Strengths 0 to 9. Type 1 comes from white.
void StartWaveFade(int type, int duration, int waveX, int waveY, bool isSkippable);
void StartWaveCrossFade(int duration, int waveX, int waveY, bool isSkippable);

// A name for each type: StartFadeType2(duration, ...) is StartFade(2, duration, ...).
template <auto Start, int Type>
inline constexpr auto StartType = [](auto... arguments) { Start(Type, arguments...); };

inline constexpr auto StartFadeType0 = StartType<StartFade, 0>;
inline constexpr auto StartFadeType1 = StartType<StartFade, 1>;
inline constexpr auto StartFadeType2 = StartType<StartFade, 2>;
inline constexpr auto StartFadeType3 = StartType<StartFade, 3>;
inline constexpr auto StartFadeType4 = StartType<StartFade, 4>;
inline constexpr auto StartFadeType5 = StartType<StartFade, 5>;
inline constexpr auto StartMosaicFadeType0 = StartType<StartMosaicFade, 0>;
inline constexpr auto StartMosaicFadeType1 = StartType<StartMosaicFade, 1>;
inline constexpr auto StartMosaicFadeType2 = StartType<StartMosaicFade, 2>;
inline constexpr auto StartMosaicFadeType3 = StartType<StartMosaicFade, 3>;
inline constexpr auto StartMosaicFadeType4 = StartType<StartMosaicFade, 4>;
inline constexpr auto StartMosaicFadeType5 = StartType<StartMosaicFade, 5>;
inline constexpr auto StartScrollFadeType0 = StartType<StartScrollFade, 0>;
inline constexpr auto StartScrollFadeType1 = StartType<StartScrollFade, 1>;
inline constexpr auto StartScrollFadeType2 = StartType<StartScrollFade, 2>;
inline constexpr auto StartScrollFadeType3 = StartType<StartScrollFade, 3>;
inline constexpr auto StartScrollFadeType4 = StartType<StartScrollFade, 4>;
inline constexpr auto StartScrollFadeType5 = StartType<StartScrollFade, 5>;
inline constexpr auto StartScrollFadeType6 = StartType<StartScrollFade, 6>;
inline constexpr auto StartScrollFadeType7 = StartType<StartScrollFade, 7>;
inline constexpr auto StartScrollCrossFadeType0 = StartType<StartScrollCrossFade, 0>;
inline constexpr auto StartScrollCrossFadeType1 = StartType<StartScrollCrossFade, 1>;
inline constexpr auto StartCurtainFadeType0 = StartType<StartCurtainFade, 0>;
inline constexpr auto StartCurtainFadeType2 = StartType<StartCurtainFade, 2>;
inline constexpr auto StartRuleFadeType0 = StartType<StartRuleFade, 0>;
inline constexpr auto StartRuleFadeType1 = StartType<StartRuleFade, 1>;
inline constexpr auto StartRuleFadeType2 = StartType<StartRuleFade, 2>;
inline constexpr auto StartRuleFadeType3 = StartType<StartRuleFade, 3>;
inline constexpr auto StartTurnFadeType0 = StartType<StartTurnFade, 0>;
inline constexpr auto StartTurnFadeType1 = StartType<StartTurnFade, 1>;
inline constexpr auto StartTurnFadeType2 = StartType<StartTurnFade, 2>;
inline constexpr auto StartTurnFadeType3 = StartType<StartTurnFade, 3>;
inline constexpr auto StartWaveFadeType0 = StartType<StartWaveFade, 0>;
inline constexpr auto StartWaveFadeType1 = StartType<StartWaveFade, 1>;
inline constexpr auto StartWaveFadeType2 = StartType<StartWaveFade, 2>;
inline constexpr auto StartWaveFadeType3 = StartType<StartWaveFade, 3>;
