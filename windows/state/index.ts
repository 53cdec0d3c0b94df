export { answerBeforeClose, saveBeforeClose } from './pendingSaves.ts';
