import { showToast } from '../ui/index.ts';

const TOAST_MS = 3500;

let dismissLast = () => {};

/** Takes the place of the critique's last toast. */
export function showCritiqueToast(type: 'success' | 'info' | 'error', text: string): void {
  dismissLast();
  dismissLast = showToast({ text, isError: type === 'error', isSuccess: type === 'success' });
  setTimeout(dismissLast, TOAST_MS);
}
