export { answerMediaRequest } from './mediaRequest.ts';
