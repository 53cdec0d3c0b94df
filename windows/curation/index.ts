/** What photographers do to keep order among their photographs. */
export { GpxImport, openGpxImport } from './geotagging/index.ts';
export {
  CustomTagBadges,
  CustomTagFilterModal,
  CustomTagPalette,
  CustomTagPaletteHost,
  CustomTagPaletteToggle,
  CustomTagSettingsEditor,
} from './tags/index.ts';
export { openTimeEdit, TimeEdit } from './times/index.ts';
export { deletePermanently, Trash, TrashActionBar, trashCommands } from './trash/index.ts';
