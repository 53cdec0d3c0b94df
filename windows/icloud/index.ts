/** Lets users delete what earlier versions stored in iCloud. */
export { ICloudBlock } from './ICloudBlock.tsx';
