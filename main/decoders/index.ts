export { decodeHeif, type HeifPicture, type HeifRequest } from './heif/decodeHeif.ts';
export { decodeHeifForEditing, type HeifForEditing } from './heif/decodeHeifForEditing.ts';
export { buildKvr16Buffer, type Kvr16Image, parseNikonSDKRaw16 } from './kvr16.ts';
