/**
 * Light or dark: the user's choice for each surface, and what the page shows of it. A surface is the browser, the
 * viewer or the editor, and a window shows one at a time. The colours themselves are in `windows/ui/tokens.css`.
 */
export { AppearanceProvider, useAppearance } from './AppearanceProvider.tsx';
export type { AppearanceSurface } from './surfaces.ts';
