/*
 * Supplies the Japanese wording for choosing a RAW engine in the editor and for the controls that
 * belong to each engine. The texts follow the user's path: engine badges and descriptions, the
 * question before a switch, alerts when an engine is replaced automatically or a save fails,
 * problems that stop a picture from showing, and then the panels for each decoder, camera
 * matching, picture control and lens correction. The English table is imported as a type only, so
 * its keys guide this table without its texts being loaded from here.
 */
import type { editorEngines as english } from '../en/editorEngines.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Engine names reach some sentences through slots with different names, such as targetLabel,
 * nextLabel and fallbackLabel, and these cannot be interchanged. With nextLabel "LibRaw", the
 * switch question ends LibRawに切り替えますか？ after warning that current edits are lost. The two redecode
 * hints differ on purpose: the HLG one leaves out ADL, in line with the HLG help, which says ADL
 * cannot be used there. Decode times, such as 5〜6秒 for the Nikon SDK, are fixed text and not
 * measured. Wording that says edits are kept or lost is a promise to the user and must match what
 * the editor does.
 */
export const editorEngines: Translation<typeof english> = {
  'edit.engine.nikon.badge': 'Nikonカラー · HE RAW',
  'edit.engine.nikon.description':
    'ピクチャーコントロール、アクティブD-ライティング、高効率RAWを優先します。Nikonの色とカメラの設定を活かす標準の現像方法です。',
  'edit.engine.dng.badge': 'DNG · 16ビット',
  'edit.engine.dng.description':
    'DNGをAdobe DNG SDK（未インストールの場合はLibRaw）で、16ビットで現像します。',
  'edit.engine.libraw.badge': '汎用 · 詳細設定',
  'edit.engine.libraw.description':
    '汎用のLibRawで現像します。ほかのカメラのRAWや、デモザイク、FBDD、ハイライト復元を細かく調整したいときに向いています。',
  'edit.engine.appleRaw.badge': 'RAW9 · Apple NR',
  'edit.engine.appleRaw.description':
    'macOS標準のRAW現像とAppleのノイズ低減を使います。Nikonの色やピクチャーコントロールの再現性は、Nikon SDKに及びません。',
  'edit.engine.heif.badge': '10-bit HEIF',
  'edit.engine.heif.description': 'HEIF/HIFを直接デコードし、10ビットの静止画のまま編集します。',
  'edit.engine.jpg.badge': '軽量プレビュー',
  'edit.engine.jpg.description':
    '埋め込みプレビューまたはJPEGを使う軽量な方法です。RAW現像をせず、確認やすばやい書き出しを優先します。',
  'edit.engine.current': '現在: {{engine}}',
  'edit.engine.resetWarning': '現在の編集内容はリセットされます。切り替えるエンジンを選んでください。',
  'edit.engine.chooseTitle': 'ダブルクリックでエンジンを選択',
  'edit.engine.switchTitle': 'ダブルクリックで{{targetLabel}}に切り替え',
  'edit.engine.nikonEdit': 'Nikon SDK編集',
  'edit.engine.appleRawEdit': 'Apple RAW編集',
  'edit.engine.librawEdit': 'LibRaw編集',
  'edit.engine.jpgEdit': 'JPG編集',
  'edit.engine.confirmSwitch': '現在の編集内容は失われます。{{nextLabel}}に切り替えますか？',
  'edit.engine.switchAria': '編集エンジンの切り替え',
  'edit.engine.notInstalled': '未インストール',
  'edit.engine.title': 'RAWエンジン',

  'edit.alert.appleRawFallback':
    'この{{rawKind}}はApple RAWエンジンで現像できないため、{{fallbackLabel}}エンジンに自動で切り替えました。',
  'edit.alert.heUnsupported':
    'このNEFは高効率（HE/HE*）圧縮のため、LibRawではデコードできません。Nikon SDKエンジンに自動で切り替えました。',
  'edit.alert.dngDecodeFailed': 'このDNGはデコードできないため、RAW編集を利用できません。',
  'edit.alert.saveFailed':
    '{{name}}の編集を保存できませんでした\n編集内容はこのウィンドウを閉じるまで保持されます。ライブラリのあるディスクを確認し、この写真をもう一度編集画面で開いて保存してください。\n{{reason}}',
  'edit.confirm.closeUnsaved':
    '{{names}}の編集を保存できませんでした\nこのまま閉じると編集内容は失われます。ライブラリのあるディスクが接続され、空き容量があることを確認してから、もう一度お試しください。',
  'edit.closeUnsaved': '保存せずに閉じる',

  'edit.problem.noGpu': 'グラフィックアクセラレーションを利用できないため、画像を表示できません。',
  'edit.problem.gpuLost':
    'GPUがリセットされました。画像はまもなく再表示されます。編集内容は保持されています。',
  'edit.problem.weakGpu': 'このGPUではRAW現像を表示できません。埋め込みJPEGで編集しています。',
  'edit.problem.unreadableEdit':
    '保存済みの編集を読み込めませんでした。ここで変更を加えるまでは、そのまま保持されます。',
  'edit.problem.tooLarge':
    'この画像は大きすぎるため、このGPUでは表示できません。編集内容は保持されています。',
  'edit.problem.noPicture': '画像を読み込めませんでした。ファイルにアクセスできるか確認してください。',
  'edit.problem.highEfficiency':
    '高効率NEFにはNikon SDKが必要ですが、インストールされていません。埋め込みJPEGで編集しています。',
  'edit.problem.decodeFailed': 'このファイルは現像できませんでした。埋め込みJPEGで編集しています。',
  'edit.problem.decodeTooLarge':
    'このRAWファイルは大きすぎるため、このGPUでは表示できません。埋め込みJPEGで編集しています。',

  'edit.appleRaw.sharpness': 'シャープネス',
  'edit.appleRaw.microContrast': 'マイクロコントラスト',
  'edit.appleRaw.detail': 'ディテール',
  'edit.appleRaw.moire': 'モアレ低減',
  'edit.appleRaw.localTone': 'ローカル階調',
  'edit.appleRaw.toneCurve': 'RAWブースト',
  'edit.appleRaw.shadowBoost': 'シャドウブースト',
  'edit.appleRaw.unavailable': '利用不可',
  'edit.appleRaw.gamutMapping': '色域マッピング',
  'edit.appleRaw.lensCorrection': 'レンズ補正',
  'edit.appleRaw.unsupportedMac': '（このmacOSでは非対応）',
  'edit.appleRaw.toggle': 'Apple RAWの設定を開閉',
  'edit.appleRaw.loading': 'Apple RAWを読み込み中…',
  'edit.appleRaw.reset': 'Apple RAWをリセット',

  'edit.nikonSdk.hlgHelp':
    'RAW HLG＋Nikon SDKモードです。HDRに対応する項目だけを表示しています。SDK NRは使えますが、ADL、かすみ除去、輝度NR、Lensfunは使えません。',
  'edit.nikonSdk.applyLevel': 'ピクチャーコントロール適用度',
  'edit.nikonSdk.redecodeHlg':
    'ピクチャーコントロール / SDK NR / ピクチャーコントロール適用度を変更すると、SDKで再デコードします（5〜6秒）',
  'edit.nikonSdk.redecode':
    'ピクチャーコントロール / ADL / SDK NR / ピクチャーコントロール適用度を変更すると、SDKで再デコードします（5〜6秒）',
  'edit.nikonSdk.toggle': 'Nikon SDKの設定を開閉',
  'edit.nikonSdk.lastExact': '前回の読み込み',
  'edit.nikonSdk.resetTitle':
    'ピクチャーコントロール、ADL、SDK NR、ピクチャーコントロール適用度をデフォルトに戻す',
  'edit.nikonSdk.reset': 'SDKをリセット',
  'edit.nikonSdk.loadingRaw16': 'RAW16を読み込み中…',
  'edit.nikonSdk.developing': 'Nikon SDKで現像中…',

  'edit.libraw.loadingHelp':
    'RAW16を読み込んで適用しています。その間もLibRawの設定を変更でき、最新の設定でデコードします。',
  'edit.libraw.help':
    'デモザイク、FBDDノイズ低減、ハイライト復元を写真ごとに選べます。変更するたびにデコードし直します（約3〜7秒）。',
  'edit.libraw.bayerDemosaic': 'ベイヤーデモザイク',
  'edit.libraw.adaptiveRecommended': '適応型（推奨）',
  'edit.libraw.antiAliasedHighQuality': 'アンチエイリアスAHD（高画質）',
  'edit.libraw.highDetailSlowest': '高精細（最も低速）',
  'edit.libraw.xtransPassCount': 'X-Trans Markesteijnのパス数',
  'edit.libraw.highQualityRecommended': '高画質（推奨）',
  'edit.libraw.faster': '約1.7倍高速',
  'edit.libraw.fbdd': 'FBDDノイズ低減',
  'edit.libraw.highlightRecovery': 'ハイライト復元',
  'edit.libraw.toggle': 'LibRawのデコード設定を開閉',
  'edit.libraw.loading': 'RAW16を読み込み中…',

  'edit.cameraMatch.followSettings': '設定に従う',
  'edit.cameraMatch.on': 'オン — カメラの色と階調を適用',
  'edit.cameraMatch.off': 'オフ — RAWエンジン本来の色',
  'edit.cameraMatch.help':
    '埋め込みJPEGから推定したカメラの色と階調を、RAWの階調とディテールを保ったまま適用します。0%でRAWエンジン本来の仕上がり、100%で推定どおりの仕上がりになります。',

  'edit.pictureControl.sampleNote': '見本の画像です。実際の仕上がりは写真によって異なります。',
  'edit.pictureControl.useRecorded': 'ファイルに記録されたピクチャーコントロールを使用',

  'edit.lens.stateUnknown': '補正の状態が不明なため、自動補正を停止しています',
  'edit.lens.include': '内蔵',
  'edit.lens.profile': 'プロファイル',
  'edit.lens.vignette': '周辺減光',
  'edit.lens.selectProfile': 'プロファイルを選択',
  'edit.lens.noProfiles': 'Lensfunプロファイルなし',
  'edit.lens.noCorrection': '補正なし',
  'edit.lens.includeDistortion': '内蔵（歪曲収差）',
  'edit.lens.includeVignette': '内蔵（周辺減光）',
  'edit.lens.loading': 'Lensfunを読み込み中…',
  'edit.lens.toggle': 'レンズ補正の設定を開閉',

  'edit.option.default': 'デフォルト',
  'edit.option.light': '弱め',
  'edit.option.medium': '中程度',
  'edit.option.strong': '強め',
  'edit.option.aggressive': '強力',
  'edit.option.maximum': '最大',
};
