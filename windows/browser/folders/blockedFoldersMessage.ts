/*
 * Builds the text of the alert for folders that a registered parent already covers. It chooses one
 * set of texts by the page's language and joins the explanation, an optional note about the other
 * folders, and one paragraph per blocked folder.
 */
import { LANGUAGES, type Language } from '../../../common/settings/language.ts';
import type { BlockedFolder } from './registration.ts';

interface Texts {
  explanation: string;
  othersAreAdded: string;
  parent: string;
}

/**
 * Typed by Language, so a language that is added there fails the type check until its texts are
 * here.
 */
const TEXTS: Record<Language, Texts> = {
  ja: {
    explanation:
      'すでに登録済みの親フォルダ配下にあるフォルダは追加できません。\nツリー表示で親フォルダから辿ってください。',
    othersAreAdded: '他の選択フォルダはそのまま追加します。',
    parent: '親',
  },
  en: {
    explanation:
      'Folders that are already covered by a registered parent folder cannot be added.\nUse the tree view to browse them from the parent folder.',
    othersAreAdded: 'Other selected folders will still be added.',
    parent: 'parent',
  },
  'zh-Hans': {
    explanation: '无法添加已包含在注册父文件夹内的文件夹。\n请从父文件夹的树状视图中浏览。',
    othersAreAdded: '其他选中的文件夹仍会添加。',
    parent: '父文件夹',
  },
  'zh-Hant': {
    explanation: '無法加入已位於註冊上層資料夾中的資料夾。\n請從上層資料夾的樹狀檢視中瀏覽。',
    othersAreAdded: '其他選取的資料夾仍會加入。',
    parent: '上層資料夾',
  },
  ko: {
    explanation:
      '이미 등록된 상위 폴더에 포함된 폴더는 추가할 수 없습니다.\n트리 보기에서 상위 폴더를 통해 탐색해 주세요.',
    othersAreAdded: '선택한 다른 폴더는 그대로 추가됩니다.',
    parent: '상위 폴더',
  },
};

/** Names the folders that can't be added and what holds them, in the language of the page. */
export function buildBlockedFolderRegistrationMessage(
  blocked: readonly BlockedFolder[],
  { areOthersAdded = false, pageLanguage = document.documentElement.lang } = {},
): string {
  // Only an exact match counts: "ko" is found, but "ko-KR" or an empty string falls back to
  // English.
  const texts = TEXTS[LANGUAGES.find((language) => language === pageLanguage) ?? 'en'];
  // Blank lines separate the paragraphs. In English, /r/x inside /r becomes "/r/x" with "parent:
  // /r" indented below it.
  return [
    texts.explanation,
    ...(areOthersAdded ? [texts.othersAreAdded] : []),
    ...blocked.map(({ folder, ancestor }) => `${folder}\n  ${texts.parent}: ${ancestor}`),
  ].join('\n\n');
}
