/**
 * What photographers do to keep order among their photographs: tags, corrected times, positions and the trash. Only the
 * trash touches files; tags, times and positions are stored in the library.
 */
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
export { withStackMembers } from './withStackMembers.ts';
