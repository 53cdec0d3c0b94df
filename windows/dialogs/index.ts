/** Modal alerts, confirmations and prompts that any code can await. `page/QueuedDialogs.tsx` shows them. */
export {
  type DialogFile,
  type DialogText,
  dialogQueue,
  type QueuedDialog,
  showAlert,
  showConfirm,
  showPrompt,
} from './dialogQueue.ts';
