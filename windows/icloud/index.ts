/** Lets users delete what earlier versions stored in iCloud. The sync itself is dormant, as `main/icloud` explains. */
export { ICloudBlock } from './ICloudBlock.tsx';
