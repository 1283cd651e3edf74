#pragma once

// The names under which the state map (state/StateMap.h) keeps the game. They are part of every save,
// so a name never changes. Integers unless said otherwise.
namespace key
{

using Key = const char*;

// Where the main script stands.
inline constexpr Key ScriptFileName = "スクリプトファイル名"; // text
inline constexpr Key Bank = "バンク番号";                     // marker that the script last jumped to
inline constexpr Key ScriptLabel = "スクリプトラベル";
inline constexpr Key ScriptLine = "スクリプト行数";
inline constexpr Key ScriptPosition = "スクリプト実行位置"; // program counter, set after call frames came back
inline constexpr Key QuickJumpId = "クイックジャンプID";    // number of the newest history point
inline constexpr Key QuickJumpCounter = "クイックジャンプカウンター"; // commands since it

// The wait word and what it waits for.
inline constexpr Key WaitState = "ウェイト状態";
inline constexpr Key WaitKind = "ウェイト種別";
inline constexpr Key WaitId = "ウェイト番号";
inline constexpr Key WaitFrames = "ウェイトフレーム数";
inline constexpr Key WaitReturnState = "ウェイト復帰状態";
inline constexpr Key VoiceWaitPosition = "ボイス待ち位置";
inline constexpr Key BgmWaitPosition = "BGM待ち位置";
inline constexpr Key SeWaitId = "SE待ち番号";
inline constexpr Key LoopVoiceWaitId = "ループボイス待ち番号";

// Script calls: Bank, Label, FileName and the machine's state of each caller.
inline constexpr Key ScriptCallCounter = "スクリプト呼び出しカウンター";
inline constexpr Key ScriptCall = "スクリプト呼び出し"; // child map
inline constexpr Key Label = "ラベル";

// Flags of the story.
inline constexpr Key Flags = "フラグ"; // child map, integers by flag number
inline constexpr Key ScriptFlag = "スクリプトフラグ";

// What the script allows.
inline constexpr Key SystemFileName = "システムファイル名"; // text
inline constexpr Key MenuShown = "メニュー表示";
inline constexpr Key SaveDisabled = "セーブ無効";
inline constexpr Key SaveDisabledMessage = "セーブ無効時メッセージ"; // text
inline constexpr Key TitleDisabled = "タイトルへ戻る無効";
inline constexpr Key TitleDisabledMessage = "タイトルへ戻る無効時メッセージ"; // text
inline constexpr Key InputDisabled = "入力無効";
inline constexpr Key SkipBank = "スキップ時バンク番号"; // marker that a skipped scene goes on at
inline constexpr Key LeftClickSkips = "左クリック時スキップ可能";
inline constexpr Key EffectSpeedFixed = "演出速度変更無効"; // durations ignore the effect-speed setting
inline constexpr Key ReadCheckDisabled = "既読チェック無効";
inline constexpr Key SkipDisabled = "スキップ無効";
inline constexpr Key AddChoicePoint = "前の選択肢データ追加";
inline constexpr Key BackToChoiceMessage = "前の選択肢へ戻る時メッセージ"; // text
// While the player stands at a history point, its QuickJumpId: until the first message or choice behind it is over.
inline constexpr Key AtHistoryPoint = "いまいる戻り先ID";

// What a save slot shows.
inline constexpr Key SaveMessage = "セーブメッセージ"; // text
inline constexpr Key SaveTag = "セーブタグ";           // text
inline constexpr Key SaveTagCharacter = "セーブタグキャラクター番号";
inline constexpr Key EventNumber = "イベント番号";
inline constexpr Key EventName = "イベント名";     // text
inline constexpr Key GameTitle = "ゲームタイトル"; // text: whose save it is
inline constexpr Key SaveYear = "セーブ年";
inline constexpr Key SaveMonth = "セーブ月";
inline constexpr Key SaveDay = "セーブ日";
inline constexpr Key SaveHour = "セーブ時";
inline constexpr Key SaveMinute = "セーブ分";
inline constexpr Key SaveSecond = "セーブ秒";

// The message on screen.
inline constexpr Key Character = "キャラクター番号";
inline constexpr Key Expression = "表情番号";
inline constexpr Key Name = "名前";          // text
inline constexpr Key Message = "メッセージ"; // text
inline constexpr Key MessageX = "メッセージX座標";
inline constexpr Key MessageY = "メッセージY座標";
inline constexpr Key MessageWidth = "メッセージ幅";
inline constexpr Key WindowType = "ウィンドウタイプ";
inline constexpr Key FaceHidden = "顔グラ非表示";
inline constexpr Key VoiceVolume = "ボイス音量";
inline constexpr Key VoiceCharacters = "ボイスキャラ番号リスト";         // bytes: whose voice plays
inline constexpr Key NextVoiceCharacters = "ボイスキャラ番号予約リスト"; // bytes

// Choices.
inline constexpr Key Choices = "選択肢";             // child map, texts "0" to "15"
inline constexpr Key ChoicesDisabled = "選択肢無効"; // child map, integers "0" to "15"
inline constexpr Key ChoiceCancelable = "選択メニューキャンセル可能";
inline constexpr Key DefaultChoice = "デフォルト選択肢";
inline constexpr Key ChoiceTimeLimit = "選択肢タイムリミット";
inline constexpr Key ChoiceAutosave = "選択肢オートセーブ";
inline constexpr Key ChoiceBank = "選択用バンク番号";
inline constexpr Key ChoiceButtonName = "選択ボタン名"; // text
inline constexpr Key IsBalloonChoice = "フキダシ選択メニューか";

// Planes, and what stands on each. Records are child maps by decimal number.
inline constexpr Key CurrentPlane = "プレーン番号";
inline constexpr Key Planes = "プレーン";
inline constexpr Key Shown = "表示中か";
inline constexpr Key ScrollX = "スクロールX座標";
inline constexpr Key ScrollY = "スクロールY座標";
inline constexpr Key Visuals = "ビジュアルCG";                       // by plane
inline constexpr Key Stands = "立ちキャラ";                          // by plane, by position
inline constexpr Key Objects = "オブジェクト";                       // by plane, by number
inline constexpr Key ObjectGroups = "オブジェクトグループ";          // by plane, by number
inline constexpr Key Buffers = "バッファ";                           // by number
inline constexpr Key CallObjects = "スクリプト呼び出しオブジェクト"; // by number
inline constexpr Key ReleaseBank = "解放用バンク番号";

// Sound.
inline constexpr Key BgmNumber = "BGM番号"; // -1 none
inline constexpr Key BgmVolume = "BGM音量";
inline constexpr Key BgmPan = "BGMパン";
inline constexpr Key BgmSpeed = "BGM速度";
inline constexpr Key BgmLoopStart = "BGMループ開始";
inline constexpr Key BgmLoopEnd = "BGMループ終了";
inline constexpr Key Se = "SE";                   // child map by id
inline constexpr Key LoopVoices = "ループボイス"; // child map by id
inline constexpr Key FileName = "ファイル名";     // text
inline constexpr Key Volume = "音量";
inline constexpr Key Pan = "パン";
inline constexpr Key Speed = "速度";
inline constexpr Key LoopDisabled = "ループ無効";

// The screen as a whole.
inline constexpr Key FillDrawn = "フィル描画";
inline constexpr Key FillColor = "フィル描画色";
inline constexpr Key FilterType = "フィルタタイプ";
inline constexpr Key FilterParameter1 = "フィルタパラメータ1";
inline constexpr Key FilterParameter2 = "フィルタパラメータ2";
inline constexpr Key FilterParameter3 = "フィルタパラメータ3";
inline constexpr Key HorizontalRasterAmplitude = "水平ラスター振幅";
inline constexpr Key HorizontalRasterLength = "水平ラスター波長";
inline constexpr Key HorizontalRasterPeriod = "水平ラスター周期";
inline constexpr Key HorizontalWaveAmplitude = "水平波振幅";
inline constexpr Key HorizontalWaveLength = "水平波波長";
inline constexpr Key HorizontalWavePeriod = "水平波周期";
inline constexpr Key HorizontalNoise = "水平ノイズ値";
inline constexpr Key HorizontalNoiseRate = "水平ノイズ率";
inline constexpr Key VerticalRasterAmplitude = "垂直ラスター振幅";
inline constexpr Key VerticalRasterLength = "垂直ラスター波長";
inline constexpr Key VerticalRasterPeriod = "垂直ラスター周期";
inline constexpr Key VerticalWaveAmplitude = "垂直波振幅";
inline constexpr Key VerticalWaveLength = "垂直波波長";
inline constexpr Key VerticalWavePeriod = "垂直波周期";
inline constexpr Key VerticalNoise = "垂直ノイズ値";
inline constexpr Key VerticalNoiseRate = "垂直ノイズ率";
inline constexpr Key AfterimageLevel = "残像レベル";
inline constexpr Key AfterimageScrollSpeed = "残像スクロール速度";
inline constexpr Key AfterimageScrollAngle = "残像スクロール角度";
inline constexpr Key AfterimageZoomLevel = "残像ズームレベル";
inline constexpr Key MosaicLevel = "モザイクレベル";
inline constexpr Key BackgroundRed = "背景色赤";
inline constexpr Key BackgroundGreen = "背景色緑";
inline constexpr Key BackgroundBlue = "背景色青";

// Speed lines and radial lines.
inline constexpr Key SpeedLineCount = "スピード線数";
inline constexpr Key SpeedLineAngle = "スピード線角度";
inline constexpr Key SpeedLineSpeed = "スピード線速度";
inline constexpr Key SpeedLineLength = "スピード線長さ";
inline constexpr Key SpeedLineWidth = "スピード線太さ";
inline constexpr Key SpeedLineBrightness = "スピード線輝度";
inline constexpr Key SpeedLineColor = "スピード線色";
inline constexpr Key RadialLineCount = "集中線数";
inline constexpr Key RadialLineCenterX = "集中線X軸中心座標";
inline constexpr Key RadialLineCenterY = "集中線Y軸中心座標";
inline constexpr Key RadialLineDistance = "集中線距離";
inline constexpr Key RadialLineLength = "集中線長さ";
inline constexpr Key RadialLineWidth = "集中線太さ";
inline constexpr Key RadialLineBrightness = "集中線輝度";
inline constexpr Key RadialLineFadeTime = "集中線フェード時間";
inline constexpr Key RadialLineColor = "集中線色";

// Field map, quests, balloons, battle.
inline constexpr Key PanelsHidden = "パネルを非表示にするか";       // set during free action
inline constexpr Key LocationStates = "拠点の状態";                 // bytes: 0x80 open, 0x01 visited, 0x0E marks
inline constexpr Key QuestStates = "クエストの状態";                // bytes
inline constexpr Key ShownQuestId = "告知画面表示中のクエストＩＤ"; // there while a quest notice shows
inline constexpr Key ExperienceShown = "経験値ゲージを表示中か";
inline constexpr Key Balloons = "フキダシ";                             // child map
inline constexpr Key FieldUnits = "フィールドマップ上のユニットリスト"; // child map
inline constexpr Key BattleMode = "バトルモード";                       // only while a battle is to be begun anew
inline constexpr Key BattleArgument = "バトル引数";

// Records of visuals, stands and script objects; most also name values of the screen as a whole.
inline constexpr Key Number = "番号";
inline constexpr Key Filter = "フィルタ";
inline constexpr Key Parameter1 = "パラメータ1";
inline constexpr Key Parameter2 = "パラメータ2";
inline constexpr Key Parameter3 = "パラメータ3";
inline constexpr Key DrawMode = "描画モード";
inline constexpr Key DrawParameter = "描画パラメータ";
inline constexpr Key X = "X座標";
inline constexpr Key Y = "Y座標";
inline constexpr Key ZoomX = "X軸拡大率";
inline constexpr Key ZoomY = "Y軸拡大率";
inline constexpr Key CenterX = "X軸中心座標";
inline constexpr Key CenterY = "Y軸中心座標";
inline constexpr Key ViewZoom = "視点拡大率";
inline constexpr Key ViewCenterX = "視点X軸中心座標";
inline constexpr Key ViewCenterY = "視点Y軸中心座標";
inline constexpr Key Angle = "回転角度"; // 65536 is a full turn
inline constexpr Key RotateSpeed = "回転速度";
inline constexpr Key AngleX = "X回転角度";
inline constexpr Key AngleY = "Y回転角度";
inline constexpr Key RotateSpeedX = "X回転速度";
inline constexpr Key RotateSpeedY = "Y回転速度";
inline constexpr Key ShakeType = "振動タイプ";
inline constexpr Key ShakeValue = "振動値";
inline constexpr Key ShakePeriod = "振動周期";
inline constexpr Key RasterType = "ラスタータイプ"; // 0 X, 1 Y
inline constexpr Key RasterAmplitude = "ラスター振幅";
inline constexpr Key RasterLength = "ラスター波長";
inline constexpr Key RasterPeriod = "ラスター周期";
inline constexpr Key WaveAmplitude = "波振幅";
inline constexpr Key WaveLength = "波波長";
inline constexpr Key WavePeriod = "波周期";
inline constexpr Key Noise = "ノイズ値";
inline constexpr Key NoiseRate = "ノイズ率";
inline constexpr Key PinbokeType = "ピンボケタイプ"; // defocus
inline constexpr Key PinbokeValue = "ピンボケ値";
inline constexpr Key PinbokeDistance = "ピンボケ距離";
inline constexpr Key PinbokeCount = "ピンボケ数";
inline constexpr Key AfterimageInterval = "残像間隔";
inline constexpr Key AfterimagePriority = "残像優先度";
inline constexpr Key AfterimageDrawMode = "残像描画モード";
inline constexpr Key AfterimageDrawParameter = "残像描画パラメータ";
inline constexpr Key AfterimageFadeTime = "残像フェード時間";
inline constexpr Key AfterimageZoomX = "残像X軸拡大率";
inline constexpr Key AfterimageZoomY = "残像Y軸拡大率";
inline constexpr Key BlinkTime = "点滅時間";
inline constexpr Key BlinkStart = "点滅開始値";
inline constexpr Key BlinkEnd = "点滅終了値";
inline constexpr Key CycleZoomFrames = "サイクル拡大フレーム数";
inline constexpr Key CycleZoomStartX = "サイクル拡大開始X軸拡大率";
inline constexpr Key CycleZoomStartY = "サイクル拡大開始Y軸拡大率";
inline constexpr Key CycleZoomEndX = "サイクル拡大終了X軸拡大率";
inline constexpr Key CycleZoomEndY = "サイクル拡大終了Y軸拡大率";
inline constexpr Key CycleRotateFrames = "サイクル回転フレーム数";
inline constexpr Key CycleRotateStart = "サイクル回転開始角度";
inline constexpr Key CycleRotateEnd = "サイクル回転終了角度";
inline constexpr Key CycleTurnFrames = "サイクルターンフレーム数";
inline constexpr Key CycleTurnStartX = "サイクルターンX軸開始角度";
inline constexpr Key CycleTurnStartY = "サイクルターンY軸開始角度";
inline constexpr Key CycleTurnEndX = "サイクルターンX軸終了角度";
inline constexpr Key CycleTurnEndY = "サイクルターンY軸終了角度";
inline constexpr Key EyeNumber = "まばたき番号"; // stands
inline constexpr Key MouthNumber = "口パク番号"; // stands

// Script objects.
inline constexpr Key Attribute = "属性";
inline constexpr Key Text = "文字列"; // text
inline constexpr Key AnimeNumber = "アニメ番号";
inline constexpr Key PatternNumber = "パターン番号";
inline constexpr Key Color = "色";
inline constexpr Key Width = "幅";
inline constexpr Key Height = "高さ";
inline constexpr Key KeepsSurface = "サーフェース保持";
inline constexpr Key ImageData = "イメージデータ"; // bytes
inline constexpr Key MoveAngle = "角度";
inline constexpr Key SpeedX = "X軸速度";
inline constexpr Key SpeedY = "Y軸速度";
inline constexpr Key PivotX = "X軸回転中心点";
inline constexpr Key PivotY = "Y軸回転中心点";
inline constexpr Key OriginX = "X原点座標";
inline constexpr Key OriginY = "Y原点座標";
inline constexpr Key ScrollRateX = "X軸スクロール率";
inline constexpr Key ScrollRateY = "Y軸スクロール率";
inline constexpr Key MaxScrollRateX = "X軸スクロール最大率";
inline constexpr Key MaxScrollRateY = "Y軸スクロール最大率";
inline constexpr Key ClipLeft = "クリッピング矩形左";
inline constexpr Key ClipTop = "クリッピング矩形上";
inline constexpr Key ClipRight = "クリッピング矩形右";
inline constexpr Key ClipBottom = "クリッピング矩形下";
inline constexpr Key BgmLinkStart = "BGMリンク開始時間";
inline constexpr Key BgmLinkEnd = "BGMリンク終了時間";
inline constexpr Key BgmLinkMoveX = "BGMリンクX軸移動量";
inline constexpr Key BgmLinkMoveY = "BGMリンクY軸移動量";
inline constexpr Key AngleLinked = "回転角度リンク"; // the picture turns with its way
inline constexpr Key Mirrored = "反転";
inline constexpr Key TileX = "X軸タイル配置";
inline constexpr Key TileY = "Y軸タイル配置";
inline constexpr Key ButtonName = "ボタン名"; // text
inline constexpr Key Button = "ボタン";
inline constexpr Key Enabled = "有効";
inline constexpr Key HitsDrawnPixels = "描画当たり判定";

// Object groups: each new object draws its values between a smallest and a largest one.
inline constexpr Key MinAnimeNumber = "最小アニメ番号";
inline constexpr Key MaxAnimeNumber = "最大アニメ番号";
inline constexpr Key MinInterval = "最小出現間隔";
inline constexpr Key MaxInterval = "最大出現間隔";
inline constexpr Key MinAppearX = "最小X軸出現位置";
inline constexpr Key MinAppearY = "最小Y軸出現位置";
inline constexpr Key MaxAppearX = "最大X軸出現位置";
inline constexpr Key MaxAppearY = "最大Y軸出現位置";
inline constexpr Key MinSpeedX = "最小X軸速度";
inline constexpr Key MaxSpeedX = "最大X軸速度";
inline constexpr Key MinSpeedY = "最小Y軸速度";
inline constexpr Key MaxSpeedY = "最大Y軸速度";
inline constexpr Key MinSpeed = "最小速度";
inline constexpr Key MaxSpeed = "最大速度";
inline constexpr Key MinMoveAngle = "最小角度";
inline constexpr Key MaxMoveAngle = "最大角度";
inline constexpr Key MinZoomX = "最小X軸拡大率";
inline constexpr Key MaxZoomX = "最大X軸拡大率";
inline constexpr Key MinZoomY = "最小Y軸拡大率";
inline constexpr Key MaxZoomY = "最大Y軸拡大率";
inline constexpr Key MinAngle = "最小回転角度";
inline constexpr Key MaxAngle = "最大回転角度";
inline constexpr Key MinRotateSpeed = "最小回転速度";
inline constexpr Key MaxRotateSpeed = "最大回転速度";
inline constexpr Key Stopped = "停止"; // of a group; of all objects of a plane

// Buffers.
inline constexpr Key Type = "タイプ";

} // namespace key
