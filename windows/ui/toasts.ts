import { createStore } from 'zustand/vanilla';

export interface Toast {
  text: string;
  /** An error stays until it is dismissed and should say what happened, to which file, and what helps. */
  isError?: boolean;
  action?: { label: string; run: () => void };
}

const SHOWN_FOR_MS = 5000;

export const shownToasts = createStore<readonly Toast[]>(() => []);

/** Tells the user something that needs no answer. Returns what takes the message away again. */
export function showToast(toast: Toast): () => void {
  const dismiss = () => dismissToast(toast);
  // The same message again takes the place of the one before.
  shownToasts.setState((toasts) => [...toasts.filter(({ text }) => text !== toast.text), toast], true);
  if (!toast.isError) setTimeout(dismiss, SHOWN_FOR_MS);
  return dismiss;
}

export const dismissToast = (toast: Toast) =>
  shownToasts.setState((toasts) => toasts.filter((other) => other !== toast), true);
