/** For tests of what is done with the files of cards, and with all that is stored for them. */
export {
  allRecords,
  at,
  listAndMark,
  makeCard,
  openPage,
  sentEvents,
  stack,
  volumesFolder,
  withVolumes,
} from '../../main/folders/testing/exampleVolumes.ts';
