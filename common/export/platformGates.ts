// What a platform can do. Pages and Node both name theirs in `navigator`: "MacIntel", "Win32", "Linux x86_64".

const currentPlatform = () => globalThis.navigator?.platform ?? '';
const isMac = (platform: string) => /mac/i.test(platform);

const canPlatformUseNativeHeifExport = isMac;
const canPlatformUseNativeHeifEdit = (platform: string) => /mac|win/i.test(platform);

export const canUseNativeHeifExport = () => canPlatformUseNativeHeifExport(currentPlatform());
/** HLG sources need it too, whichever HEIF format is chosen. */
export const canUseNativeHeif422Export = () => isMac(currentPlatform());
export const canUsePhotosAppTarget = () => isMac(currentPlatform());
export const canUseAppleRawEdit = () => isMac(currentPlatform());
export const canUseNativeHeifEdit = () => canPlatformUseNativeHeifEdit(currentPlatform());
