/**
 * A text as searches compare it: without regard to letter case, to the wide and narrow forms that input methods write, to
 * accents and Japanese sound marks that macOS keeps apart from their letters, and to hiragana or katakana.
 */
export const foldForSearch = (text: string) =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[ァ-ヶ]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) - HIRAGANA_BEFORE_KATAKANA));

const HIRAGANA_BEFORE_KATAKANA = 'ァ'.charCodeAt(0) - 'ぁ'.charCodeAt(0);
