/*
 * Turns the game definition into a flat list that can be walked without knowing its members.
 * SystemFields names each entry, and the Field overloads attach a view of its texts or of its
 * numbers, leaving the other view empty. SystemData::Fields then hands the single values to its
 * visitor, entry by entry. The views point into the object itself, so whatever is written through
 * them lands in the members.
 */
#include "state/SystemData.h"

#include <type_traits>

namespace
{

// A single text is a view of length 1, so readers of the list need no separate case for it. Being
// no template, this overload wins over the generic one below for a plain string.
SystemField Field(const char* name, std::string& text)
{
    return {name, {&text, 1}, {}};
}

// Keeps the array's length: scriptTexts becomes 4 texts, updateUrls 8. It is more specialized than
// the generic overload, so arrays of strings come here.
template <std::size_t Count>
SystemField Field(const char* name, std::string (&texts)[Count])
{
    return {name, texts, {}};
}

// Numbers, pairs, colours and rows of them: nothing but 32-bit words.
template <class Numbers>
SystemField Field(const char* name, Numbers& numbers)
{
    constexpr std::size_t wordSize = sizeof(std::int32_t);
    // Stops the build when a member with a string in it, such as a whole Script, or one with
    // 64-bit numbers is listed. Such a Script has to be listed as name and entry, one text and one
    // number.
    static_assert(std::is_trivially_copyable_v<Numbers> && alignof(Numbers) == wordSize);
    // The size of a type is a multiple of its alignment, so the division leaves no remainder. A
    // Color has 12 bytes and gives 3 numbers, the 21 colors give 63, and the 23 fontSizes with 4
    // numbers each give 92.
    return {name, {}, {reinterpret_cast<std::int32_t*>(&numbers), sizeof(Numbers) / wordSize}};
}

} // namespace

// The braces start the numbers at 0 and the texts empty. g_nBaseScreenWidth and
// g_nBaseScreenHeight are references to members of this object, so they follow as soon as it is
// filled.
SystemData g_systemData{};

// Each call builds a new list, but its views are good only as long as `data` lives. The names are
// string literals and outlast it.
std::vector<SystemField> SystemFields(SystemData& data)
{
// One argument gives both the name and the access, so they cannot drift apart:
// FIELD(saveMenu.slots) becomes Field("saveMenu.slots", data.saveMenu.slots). Renaming a member
// therefore changes the name in the list, too.
#define FIELD(member) Field(#member, data.member)
    // SystemData::Fields passes values without their names, so the position here alone tells its
    // visitor which value comes next. A new member goes to the same place here as in the struct;
    // an entry inserted or swapped shifts the values that follow.
    return {
        FIELD(programFile), FIELD(titleId), FIELD(title), FIELD(scriptTexts), FIELD(version),
        FIELD(saveFolder),
        FIELD(updateQuestion), FIELD(updateUrls), FIELD(updateFailure), FIELD(discLabel), FIELD(insertDisc),
        FIELD(offerImport), FIELD(offerUpdates), FIELD(restart),
        FIELD(startScript.name), FIELD(startScript.entry), FIELD(configScript.name),
        FIELD(configScript.entry), FIELD(quitScript.name), FIELD(quitScript.entry), FIELD(titleScript.name),
        FIELD(titleScript.entry), FIELD(menuOpenScript.name), FIELD(menuOpenScript.entry),
        FIELD(menuCloseScript.name), FIELD(menuCloseScript.entry), FIELD(sceneReplayScript.name),
        FIELD(sceneReplayScript.entry), FIELD(eventReplayScript.name), FIELD(eventReplayScript.entry),
        FIELD(baseWidth), FIELD(baseHeight), FIELD(windowSizes), FIELD(cursorSprite), FIELD(cursorShape),
        FIELD(cursorAnimations), FIELD(loadingAnimation),
        FIELD(fontSizes), FIELD(rubyHeight), FIELD(kinsoku), FIELD(bracketIndent), FIELD(timingLocked),
        FIELD(backlogTextSize), FIELD(backlogNamePrefix), FIELD(backlogNameSuffix), FIELD(namePlatePrefix),
        FIELD(namePlateSuffix), FIELD(fontFace), FIELD(messageWidth),
        FIELD(messageWindow), FIELD(messageText), FIELD(messageTextWidth), FIELD(messageLooks),
        FIELD(nameWithFace), FIELD(nameWithoutFace), FIELD(nameLooks), FIELD(nameInFront),
        FIELD(showAlternativeName), FIELD(nameText), FIELD(nameCentered), FIELD(face), FIELD(faceFolder),
        FIELD(faceFrame), FIELD(faceMode), FIELD(messageLine), FIELD(clickMark), FIELD(readMark),
        FIELD(clickMarkAnimations), FIELD(pageMarkAnimation), FIELD(readMarkAnimation),
        FIELD(timeGauges[0].position), FIELD(timeGauges[0].frame), FIELD(timeGauges[0].bar),
        FIELD(timeGauges[1].position), FIELD(timeGauges[1].frame), FIELD(timeGauges[1].bar),
        FIELD(mascotSlots), FIELD(mascotRowOffset), FIELD(mascotBaseY), FIELD(mascotWindow),
        FIELD(mascotLeft), FIELD(mascotRight),
        FIELD(blinkIntervalMin), FIELD(blinkIntervalMax), FIELD(blinkTimeA), FIELD(blinkTimeB),
        FIELD(doubleBlinkChance), FIELD(lipsyncLevel), FIELD(lipsyncInterval), FIELD(lipsyncEndMargin),
        FIELD(standZoomCenter), FIELD(standRotateCenter),
        FIELD(menuMargin), FIELD(bgmTitleMargin), FIELD(controlBar), FIELD(controlBarX), FIELD(autoBar),
        FIELD(autoBarX), FIELD(skipBar), FIELD(skipBarX), FIELD(quickBar), FIELD(saveBar), FIELD(tabBarLine),
        FIELD(tabBars), FIELD(newIcons), FIELD(backdropColor),
        FIELD(saveMenu.slots), FIELD(saveMenu.background), FIELD(saveMenu.protectedBackground),
        FIELD(saveMenu.digits), FIELD(saveMenu.smallDigits), FIELD(saveMenu.autoLabel),
        FIELD(saveMenu.thumbnailFrame), FIELD(saveMenu.noData), FIELD(saveMenu.thumbnailX),
        FIELD(saveMenu.thumbnailWidth), FIELD(saveMenu.thumbnailHeight), FIELD(saveMenu.tagX),
        FIELD(saveMenu.indentTag), FIELD(saveMenu.tagIndent), FIELD(saveMenu.commentX),
        FIELD(saveMenu.commentLimit), FIELD(saveMenu.dateX),
        FIELD(saveInfo.width), FIELD(saveInfo.thumbnailWidth), FIELD(saveInfo.thumbnailHeight),
        FIELD(saveInfo.hasTitle), FIELD(saveInfo.messageY), FIELD(saveInfo.messageLines),
        FIELD(saveInfo.dateY), FIELD(saveInfo.noData), FIELD(saveInfo.thumbnailFrame), FIELD(backlog.lineX),
        FIELD(backlog.textX), FIELD(backlog.padding), FIELD(backlog.textWidth), FIELD(backlog.voiceX),
        FIELD(backlog.voiceMark), FIELD(backlog.face), FIELD(backlog.line), FIELD(backlog.lineHighlight),
        FIELD(backlog.voice), FIELD(backlog.voiceHighlight), FIELD(backlog.faceFrame),
        FIELD(backlog.voiceMarkAnimation), FIELD(backlog.jump), FIELD(choice.pitch), FIELD(choice.minWidth),
        FIELD(choice.background), FIELD(choice.highlight), FIELD(choice.allowQuickBar),
        FIELD(textColor), FIELD(colors),
        FIELD(sampleTexts), FIELD(defaultCharacter), FIELD(systemVoiceCharacter),
        FIELD(visual.scroll), FIELD(visual.zoom), FIELD(visual.zoomCenter), FIELD(visual.viewZoom),
        FIELD(visual.viewCenter), FIELD(visual.rotation), FIELD(visual.turnX), FIELD(visual.turnY),
        FIELD(cgGalleryTable), FIELD(bgmGalleryTable), FIELD(sceneGalleryTable), FIELD(eventGalleryTable),
        FIELD(characterViewerTable), FIELD(viewerBackgroundTable), FIELD(eventTable),
        FIELD(scenePictureTable), FIELD(bgmThumbnailSprite), FIELD(bgmPlayingSprite),
        FIELD(eventThumbnailSprite), FIELD(eventPictureSprite), FIELD(labelSprites), FIELD(extraBar),
        FIELD(extraBarX), FIELD(soundBar), FIELD(soundBarX), FIELD(slideshowBar), FIELD(slideshowBarX),
        FIELD(galleryBackgrounds), FIELD(cgLocked), FIELD(cgBackdrop), FIELD(sceneLocked),
        FIELD(sceneBackdrop), FIELD(bgmFrame), FIELD(eventFrame), FIELD(backArrow), FIELD(forwardArrow),
        FIELD(galleryGrids), FIELD(playListMarkers), FIELD(playListMarker), FIELD(digits),
        FIELD(viewerLabels), FIELD(highlightColor),
        FIELD(packTable), FIELD(characterTable), FIELD(standPositionTable), FIELD(visualTable),
        FIELD(voiceCharacterTable), FIELD(characterColorTable), FIELD(bgmTable), FIELD(mascotTable),
        FIELD(buttonTable), FIELD(keyNameTable), FIELD(settingsTextTable),
    };
#undef FIELD
}
