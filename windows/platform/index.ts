export { mediaUrl } from './mediaUrl.ts';
