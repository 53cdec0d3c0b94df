export { filePathIn } from './mediaFile.ts';
export { answerMediaRequest } from './mediaRequest.ts';
export { findProxyVideo } from './proxyVideo.ts';
