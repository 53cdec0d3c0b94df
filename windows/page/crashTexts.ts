import { type Language, resolveLanguage } from '../../common/settings/language.ts';

/** Needed even when everything else has failed, the catalogue included. */
const TEXTS = {
  ja: {
    crashed: 'この画面で問題が発生しました',
    crashedHint: '写真や動画、保存済みの編集には影響ありません。再読み込みすると続けられます。',
    notLoaded: 'ライブラリを読み込めませんでした',
    notLoadedHint: 'ライブラリの内容は変更されていません。再読み込みして、もう一度お試しください。',
    reload: '再読み込み',
  },
  en: {
    crashed: 'Something went wrong in this window',
    crashedHint: 'Your pictures, clips and saved edits are safe. Reload the window to go on.',
    notLoaded: 'The library could not be loaded',
    notLoadedHint: 'Nothing in it has changed. Reload the window to try again.',
    reload: 'Reload',
  },
  'zh-Hans': {
    crashed: '此窗口出现问题',
    crashedHint: '您的照片、视频和已保存的编辑不受影响。重新加载后即可继续。',
    notLoaded: '无法载入图库',
    notLoadedHint: '图库内容没有任何更改。请重新加载以重试。',
    reload: '重新加载',
  },
  'zh-Hant': {
    crashed: '此視窗發生問題',
    crashedHint: '您的照片、影片和已儲存的編輯不受影響。重新載入後即可繼續。',
    notLoaded: '無法載入圖庫',
    notLoadedHint: '圖庫內容沒有任何變更。請重新載入以再試一次。',
    reload: '重新載入',
  },
  ko: {
    crashed: '이 창에서 문제가 발생했습니다',
    crashedHint: '사진, 동영상, 저장된 편집 내용은 안전합니다. 다시 불러오면 계속할 수 있습니다.',
    notLoaded: '라이브러리를 불러오지 못했습니다',
    notLoadedHint: '라이브러리의 내용은 변경되지 않았습니다. 다시 불러와 재시도해 주세요.',
    reload: '다시 불러오기',
  },
} satisfies Record<Language, Record<string, string>>;

/** In the page's language, or the system's if the page failed before setting one. */
export const crashTexts = () =>
  TEXTS[resolveLanguage('system', document.documentElement.lang || navigator.language)];
