/** Light or dark: the user's choice for each surface, and what the page shows of it. */
export { AppearanceProvider, useAppearance } from './AppearanceProvider.tsx';
export type { AppearanceSurface } from './surfaces.ts';
