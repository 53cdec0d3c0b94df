/** What photographers do to keep order among their photographs. */
export { GpxImport } from './geotagging/index.ts';
export {
  CustomTagBadges,
  CustomTagFilterModal,
  CustomTagPalette,
  CustomTagPaletteHost,
  CustomTagPaletteToggle,
  CustomTagSettingsEditor,
} from './tags/index.ts';
export { TimeEdit } from './times/index.ts';
export { deletePermanently, Trash, TrashActionBar, trashCommands } from './trash/index.ts';
