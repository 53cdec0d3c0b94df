/**
 * The photographer's own tags: short codes in a colour, which files are marked with and looked for by. Files refer to
 * them by id, so a code can change at any time. While tags are turned off they are not shown, but files keep them.
 */
export { CustomTagBadges } from './CustomTagBadges.tsx';
export { CustomTagFilterModal } from './filter/CustomTagFilterModal.tsx';
export { CustomTagPalette } from './palette/CustomTagPalette.tsx';
export { CustomTagPaletteHost } from './palette/CustomTagPaletteHost.tsx';
export { CustomTagPaletteToggle } from './palette/CustomTagPaletteToggle.tsx';
export { CustomTagSettingsEditor } from './settings/CustomTagSettingsEditor.tsx';
