export { mediaUrl } from './mediaUrl.ts';
export { pathsOf } from './pathsOf.ts';
