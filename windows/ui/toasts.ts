import { createStore } from 'zustand/vanilla';

export interface Toast {
  text: string;
  /** An error stays until it is dismissed and should say what happened, to which file, and what helps. */
  isError?: boolean;
  isSuccess?: boolean;
  action?: { label: string; run: () => void };
}

const TOAST_DURATION_MS = 5000;

export const shownToasts = createStore<readonly Toast[]>(() => []);

/** Shows a notice that needs no answer. Returns a function that dismisses it. */
export function showToast(toast: Toast): () => void {
  const dismiss = () => dismissToast(toast);
  // A toast with the same text replaces the earlier one.
  shownToasts.setState((toasts) => [...toasts.filter(({ text }) => text !== toast.text), toast], true);
  if (!toast.isError) setTimeout(dismiss, TOAST_DURATION_MS);
  return dismiss;
}

export const dismissToast = (toast: Toast) =>
  shownToasts.setState((toasts) => toasts.filter((other) => other !== toast), true);
