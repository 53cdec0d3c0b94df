/**
 * Develops or decodes files that no browser can open, in other processes. All 16-bit decodes wait in `decodeQueue.ts`,
 * since each may take 2 GB. An engine only plans a decode: how to run it, and the key under which its result is cached.
 */
export { decodeHeif, heifDecodersFor } from './heif/decodeHeif.ts';
export { decodeHeifForEditing } from './heif/decodeHeifForEditing.ts';
export { decodeImageFileToKvr16 } from './heif/decodeImageFileToKvr16.ts';
export { MemoryLimit } from './heif/memoryLimit.ts';
export { buildKvr16Buffer, type Kvr16Image, parseNikonSDKRaw16 } from './kvr16.ts';
export { detectNikonHLG } from './nikon/hlg.ts';
export { ensureNikonProfiles, getNikonOutputProfile } from './nikon/profiles.ts';
export { getNikonAsShotInfo, getNikonPictureControlList } from './nikon/queries.ts';
export { decodeNikonRaw16 } from './nikon/raw16.ts';
export { decodeViaNikonSDK } from './nikon/render.ts';
export { type NikonRenderOptions, nikonRenderOptionsOf } from './nikon/renderOptions.ts';
export { shutdownNikonWorker } from './nikon/sdkHelper.ts';
export { registerEditModeIPC } from './operations.ts';
export { warmRawDevCpuProbe } from './rawDeveloper/builds.ts';
export { developForViewing } from './rawDeveloper/developForViewing.ts';
