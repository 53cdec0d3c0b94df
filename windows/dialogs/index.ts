/**
 * Modal alerts, confirmations and prompts that any code can await. `page/QueuedDialogs.tsx` shows them one at a time,
 * so an answer may come late: check before acting on it that the files are still there.
 */
export {
  type ChoiceOptions,
  type DialogFile,
  type DialogText,
  dialogQueue,
  type QueuedDialog,
  showAlert,
  showChoice,
  showConfirm,
  showPrompt,
} from './dialogQueue.ts';
