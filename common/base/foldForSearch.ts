/**
 * A text as searches compare it: without regard to letter case, to the wide and narrow forms that input methods write, and
 * to accents and Japanese sound marks that macOS keeps apart from their letters.
 */
export const foldForSearch = (text: string) => text.normalize('NFKC').toLowerCase();
